import { listOf } from '@/app/request/actions'
import { DBUtils } from '@/db'
import type { QueriedProblem } from '@/services/checkProblems/queries'
import { followedRows } from '@/services/checkProblems/todos'
import type { Party } from '@/services/measuredQuantity'
import { passRate, rateText } from '@/services/measuredQuantity/rules'
import type { AcceptanceSummary } from '@/services/processAcceptance'
import { byIndex, byTime } from '@/utils'
import { total } from '@/utils/numbers'
import { floorsOf, groupsOf, type MeasuredChild, type ProblemRoom } from './rules'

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

export interface RoomsWish {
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

export const SELECTED_ROOM = 'selectRoomItem'

const buildings = listOf<{ ProjectID: string; IsDeleted: false }, HomeBuilding>('BuildingList')
const units = listOf<{ BuildingID: string }, HomeUnit>('BuildingUnitList')
const problemRooms = listOf<RoomsWish, ProblemRoom>('GetProblemRoomList')
const problems = {
  GetAuthCheckProblemList: listOf<RoomQuery, QueriedProblem>('GetAuthCheckProblemList'),
  GetPCCheckProblemList: listOf<RoomQuery, QueriedProblem>('GetPCCheckProblemList'),
}
const measuredChildren = listOf<RoomQuery, MeasuredChild>('GetMeasurePassRateChildListRoom')
const acceptances = listOf<{ SiteQueryList: [RoomQuery] }, AcceptanceSummary>('GetProcessAcceptanceList')

export const HomeFileService = {
  /** Loads the buildings of a project, oldest first. */
  BuildingList: async (ProjectID: string) => byTime(await buildings({ ProjectID, IsDeleted: false })),

  BuildingUnitList: async (BuildingID: string) => byIndex(await units({ BuildingID })),

  GetProblemRoomList: async (wish: RoomsWish) => floorsOf(await problemRooms(wish)),

  GetAuthCheckProblemList: async (room: RoomQuery) => followedRows(await problems.GetAuthCheckProblemList(room)),
  /** Loads the problems of a room, for users of the owner and the supervisor. */
  GetPCCheckProblemList: async (room: RoomQuery) => followedRows(await problems.GetPCCheckProblemList(room)),

  GetProcessAcceptanceList: (room: RoomQuery) => acceptances({ SiteQueryList: [room] }),

  GetMeasurePassRateChildListRoom: async (room: RoomQuery) => groupsOf(await measuredChildren(room)),

  MeasureList: listOf<RoomQuery & { MeasureItemID: string }, { MeasureID: string; CheckObj: Party }>('MeasureList'),
}

/** Reads how many problems of a room must have passed before the room counts as ready; 0 if this isn't set. */
export async function passThreshold(): Promise<number> {
  const [row] = await DBUtils.sql.select<{ Value: string }>('t_parameter', { Code: 'J' })
  return Number(row?.Value) || 0
}

export function passRateText({
  SumTatal: Total,
  SumBurst: Burst,
}: Pick<MeasuredChild, 'SumBurst' | 'SumTatal'>): string {
  const rate = passRate({ Total: total(Total), Burst: total(Burst) })
  return rate === null ? '0%' : `${rateText(rate)}%`
}
