import { listAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import type { ProblemWithImages } from '@/services/checkProblems/queries'
import { toFollowedProblems } from '@/services/checkProblems/todos'
import { listMeasures } from '@/services/measuredQuantity/lists'
import { passRate, rateText } from '@/services/measuredQuantity/rules'
import type { AcceptanceSummary } from '@/services/processAcceptance'
import { sortedByObjIndex, sortedByCreateTime } from '@/utils'
import { sumCounts } from '@/utils/numbers'
import { groupRoomsByFloor, groupByMeasureItem, type MeasuredChild, type ProblemRoom } from './rules'

export * from './rules'

export interface HomeBuilding {
  BuildingID: string
  BuildingName: string
  CreateTime: string
}

export interface HomeUnit {
  BuildingUnitID: string
  BuildingID: string
  UnitName: string
  ObjIndex: number
}

export interface ProblemRoomFilter {
  BuildingID: string
  ProjectID: string
  BuildingUnitID?: string
  IsDeleted?: false
}

/** The ids with which the server finds the problems, acceptances and measurements of a room. */
export interface RoomQuery {
  BuildingID: string
  BuildingUnitID: string
  FloorID: string
  RoomID: string
}

/** The room that the user has tapped in the grid, with the fields that its page needs. */
export type SelectedRoom = ProblemRoom & { UnitName: string; BuildingUnitID: string }

export const SELECTED_ROOM_KEY = 'selectRoomItem'

const buildings = listAction<{ ProjectID: string; IsDeleted: false }, HomeBuilding>('BuildingList')
const units = listAction<{ BuildingID: string }, HomeUnit>('BuildingUnitList')
const problemRooms = listAction<ProblemRoomFilter, ProblemRoom>('GetProblemRoomList')
const problems = {
  GetAuthCheckProblemList: listAction<RoomQuery, ProblemWithImages>('GetAuthCheckProblemList'),
  GetPCCheckProblemList: listAction<RoomQuery, ProblemWithImages>('GetPCCheckProblemList'),
}
const measuredChildren = listAction<RoomQuery, MeasuredChild>('GetMeasurePassRateChildListRoom')
const acceptances = listAction<{ SiteQueryList: [RoomQuery] }, AcceptanceSummary>('GetProcessAcceptanceList')

export const HomeFileService = {
  /** Loads the buildings of a project, oldest first. */
  BuildingList: async (ProjectID: string) => sortedByCreateTime(await buildings({ ProjectID, IsDeleted: false })),

  BuildingUnitList: async (BuildingID: string) => sortedByObjIndex(await units({ BuildingID })),

  GetProblemRoomList: async (wish: ProblemRoomFilter) => groupRoomsByFloor(await problemRooms(wish)),

  GetAuthCheckProblemList: async (room: RoomQuery) => toFollowedProblems(await problems.GetAuthCheckProblemList(room)),
  /** Loads the problems of a room, for users of the owner and the supervisor. */
  GetPCCheckProblemList: async (room: RoomQuery) => toFollowedProblems(await problems.GetPCCheckProblemList(room)),

  GetProcessAcceptanceList: (room: RoomQuery) => acceptances({ SiteQueryList: [room] }),

  GetMeasurePassRateChildListRoom: async (room: RoomQuery) => groupByMeasureItem(await measuredChildren(room)),

  MeasureList: (filter: RoomQuery & { MeasureItemID: string }) => listMeasures(filter),
}

/** Reads how many problems of a room must have passed before the room counts as ready; 0 if this isn't set. */
export async function readPassedProblemsThreshold(): Promise<number> {
  const [row] = await DBUtils.sql.select<{ Value: string }>('t_parameter', { Code: 'J' })
  return Number(row?.Value) || 0
}

export function measuredPassRateText({
  SumTatal: Total,
  SumBurst: Burst,
}: Pick<MeasuredChild, 'SumBurst' | 'SumTatal'>): string {
  const rate = passRate({ Total: sumCounts(Total), Burst: sumCounts(Burst) })
  return rate === null ? '0%' : `${rateText(rate)}%`
}
