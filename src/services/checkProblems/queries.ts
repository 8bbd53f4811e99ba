import type { RequestFields } from '@/app/request'
import { listAction, pagedAction, wholeRequestAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import type { CheckItem, Profession } from '@/services/baseData/records'
import type { ProblemFilter } from './lists'
import type { CheckBatch, CheckProblemModel, RecordImage } from './records'

/** Filter for the pages on which users follow up problems. */
export interface FollowUpFilter extends ProblemFilter {
  /** The names of the chosen batch and check item, sent beside their ids. */
  checkBatchValue?: string
  checkItemValue?: string
  ProfessionID?: string
  /** Ids of the chosen buildings. */
  BuildIDList?: string[]
  RectificationID?: string
  /** Only problems that were rectified after their deadline. */
  IsOutDateRectification?: boolean
}

export interface ProblemWithImages {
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

const problemPage = (key: EndpointKey) => (content: FollowUpFilter, PageNumber: number, PageSize: number) =>
  pagedAction<FollowUpFilter, ProblemWithImages>(key)(content, { PageNumber, PageSize })

const professions = wholeRequestAction<Profession[] | null>('ProfessionGetList')
const buildings = listAction<OfProjects, QueriedBuilding>('SynchronizeBuildingList')

/** Requests for lists of problems and for the choices in their filters. The phone stores no response. */
export const CheckProblemQueries = {
  /** Problems for users of contractors. Others use `GetPCCheckProblemPageList`. */
  GetAuthCheckProblemPageList: problemPage('GetAuthCheckProblemPageList'),
  GetPCCheckProblemPageList: problemPage('GetPCCheckProblemPageList'),
  GetListCheckItem: listAction<{ OrderBy: string }, CheckItem>('GetListCheckItem'),
  GetAtuhCheckBatchList: listAction<OfProjects, CheckBatch>('GetAtuhCheckBatchList'),
  SynchronizeBuildingList: async (content: OfProjects): Promise<QueriedBuilding[]> =>
    (await buildings(content)).filter(({ IsDeleted }) => !IsDeleted),
  /** Takes the whole request, not only its content. */
  GetProfessionList: async (fields: RequestFields): Promise<Profession[]> => (await professions(fields)) ?? [],
}
