import { thumbnailOf } from '@/app/objectStorage'
import type { PagedResult } from '@/app/request'
import { type Page, paged } from '@/app/request/actions'
import {
  fetchBuildings,
  floorsByBuilding,
  hasFloors,
  type ProjectBuildings,
  remainingPlaces,
  type Room,
} from '@/services/buildings'
import { roomsOfKnownUnits } from '@/services/buildings/rooms'
import { byIndex, byTime, formatDate, groupBy, readTime, timeDistance } from '@/utils'
import noPicture from '../noPicture.svg'
import { OPEN_STATUSES, PROBLEM_STATUS } from './actions'
import { ContractorService } from './contractors'
import { placeLines, withUnit } from './places'
import type { CheckProblemModel } from './records'

/** What a list shows of a problem besides its own fields. */
export interface ProblemRowTexts {
  /** Of a small copy, or of the picture that stands in for one. */
  FirstPicUrl: string
  /** The deadline has passed. */
  delay: boolean
  timeText: string
  positionText: string
  /** Whether the row is ticked. */
  _checked: boolean
}

export type ListedProblem = CheckProblemModel & ProblemRowTexts

const { OPEN, RECTIFIED, UNASSIGNED, DONE } = PROBLEM_STATUS

/** The tabs over problems of every status. */
export const problemTabs: readonly { title: string; Status?: number }[] = [
  { title: '全部' },
  { title: '待指派', Status: UNASSIGNED },
  { title: '待整改', Status: OPEN },
  { title: '待销项', Status: RECTIFIED },
  { title: '已销项', Status: DONE },
]

/** Absent, null and empty fields mean nothing to the server; false and 0 do. */
export interface ProblemFilter {
  ProID?: string
  Status?: number
  IsDeleted?: boolean
  OrderBy?: string
  ContractorsID?: string
  BuildingID?: string
  FloorID?: string
  RoomID?: string
  /** The user's id: problems that wait for him. */
  PendingPersonID?: string
  CreaterID?: string
  CheckProblemType?: number | null
  ProblemLevel?: string
  IsOutDate?: boolean | null
  /** True, together with `IsOutDate` true. */
  UnRectification?: boolean
  ProblemType?: number | null
  /** "yyyy/MM/dd hh:mm:ss" */
  CreateStartTime?: string
  CreateEndTime?: string
  CheckBatchID?: string
  CheckItemID?: string
}

export interface PlaceNode {
  title: string
  children: PlaceNode[]
  BuildingID?: string
  FloorID?: string
  RoomID?: string
}

/** While somebody has to rectify the problem, its deadline is told as the time that is left. */
export function deadlineOf({ RectificationDate, Status }: Pick<CheckProblemModel, 'RectificationDate' | 'Status'>) {
  const deadline = readTime(RectificationDate || NaN)
  if (Number.isNaN(deadline.getTime())) return { delay: false, timeText: '' }
  // Some servers write it as text.
  const status = Number(Status)
  if (!OPEN_STATUSES.includes(status) || status === RECTIFIED) {
    return { delay: false, timeText: formatDate(deadline, 'yyyy-MM-dd') }
  }
  const now = new Date()
  const delay = deadline < now
  return { delay, timeText: (delay ? '已逾期' : '剩余') + timeDistance(deadline, now) }
}

/** Gives the problem itself what its row shows. */
export function itemDataHandler(problem: CheckProblemModel): asserts problem is ListedProblem {
  Object.assign(problem, {
    ...deadlineOf(problem),
    FirstPicUrl: thumbnailOf(problem.FirstPicUrl) || noPicture,
    positionText: placeLines(problem),
    _checked: false,
  })
}

export function listed(problem: CheckProblemModel): ListedProblem {
  const row = { ...problem }
  itemDataHandler(row)
  return row
}

/** Buildings, their floors, and the floors' rooms, which stand by unit. */
export function placeTree({ BuildingList, FloorList, BuildingUnitList, RoomList }: ProjectBuildings): PlaceNode[] {
  const ofKnownUnits = roomsOfKnownUnits(BuildingUnitList)
  /** There are thousands: they are put in order when somebody looks at a floor. */
  let rooms: Map<string, Room[]> | undefined
  function roomsOf(floor: string): PlaceNode[] {
    rooms ??= groupBy(RoomList, ({ FloorID }) => FloorID)
    return ofKnownUnits(byIndex(rooms.get(floor) ?? [])).map((room) => ({
      ...room,
      title: (room.UnitName ? `${room.UnitName}-` : '') + room.RoomName,
      children: [],
    }))
  }
  const floors = floorsByBuilding(FloorList)
  return byTime(BuildingList.filter(hasFloors)).map((building) => ({
    ...building,
    title: building.BuildingName,
    children: (floors.get(building.BuildingID) ?? []).map((floor) => {
      let children: PlaceNode[] | undefined
      return {
        ...floor,
        title: withUnit(floor.FloorName, '层'),
        get children() {
          return (children ??= roomsOf(floor.FloorID))
        },
      }
    }),
  }))
}

const getPage = paged<ProblemFilter, CheckProblemModel>('CheckProblemGetAppAuthPage')

export const ProblemListService = {
  /** The problems that the user may see. */
  async CheckProblemGetAppAuthPage({
    PostContent,
    ...page
  }: Page & { PostContent: ProblemFilter }): Promise<PagedResult<ListedProblem>> {
    const found = await getPage(PostContent, page)
    return { ...found, Items: found.Items.map(listed) }
  },
  itemDataHandler,
  ContractorList: ContractorService.ContractorList,
  /** Every place of a project, for a filter of three levels. */
  BuildingGetBuildingDetailList: async ({ PostContent: ProID }: { PostContent: string }) =>
    placeTree(remainingPlaces(await fetchBuildings(ProID, { ahead: true }))),
}
