import type { RequestFields } from '@/app/request'
import { listOf, paged, request } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import type { CheckItem, Profession } from '@/services/baseData/records'
import type { ProblemFilter } from './lists'
import type { CheckBatch, CheckProblemModel, RecordImage } from './records'

/** Empty fields are left out. */
export interface QueriedFilter extends ProblemFilter {
  /** The names of what is chosen go with the ids. */
  checkBatchValue?: string
  checkItemValue?: string
  ProfessionID?: string
  /** Of buildings. */
  BuildIDList?: string[]
  RectificationID?: string
  /** Those that were rectified after their deadline. */
  IsOutDateRectification?: boolean
}

export interface QueriedProblem {
  CheckProblemModel: CheckProblemModel
  ImgFileList: RecordImage[] | null
}

interface QueriedBuilding {
  BuildingID: string
  BuildingName: string
  CreateTime: string
  IsDeleted: boolean
}

interface OfProjects {
  ProjectGuidList: string[]
}

const problemPage = (key: EndpointKey) => (content: QueriedFilter, PageNumber: number, PageSize: number) =>
  paged<QueriedFilter, QueriedProblem>(key)(content, { PageNumber, PageSize })

const professions = request<Profession[] | null>('ProfessionGetList')
const buildings = listOf<OfProjects, QueriedBuilding>('SynchronizeBuildingList')

/** What lists of problems ask the server, and what their filters offer. Nothing of it stays on the phone. */
export const CheckProblemQueries = {
  /** Of the contractor's side. */
  GetAuthCheckProblemPageList: problemPage('GetAuthCheckProblemPageList'),
  /** Of the owner's and the supervisor's side. */
  GetPCCheckProblemPageList: problemPage('GetPCCheckProblemPageList'),
  GetListCheckItem: listOf<{ OrderBy: string }, CheckItem>('GetListCheckItem'),
  GetAtuhCheckBatchList: listOf<OfProjects, CheckBatch>('GetAtuhCheckBatchList'),
  SynchronizeBuildingList: async (content: OfProjects): Promise<QueriedBuilding[]> =>
    (await buildings(content)).filter(({ IsDeleted }) => !IsDeleted),
  /** Its callers bring the whole request. */
  GetProfessionList: async (fields: RequestFields): Promise<Profession[]> => (await professions(fields)) ?? [],
}
