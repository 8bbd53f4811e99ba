import { thumbnailAddressOf } from '@/app/objectStorage'
import { reactiveNow } from '@/app/presentTime'
import type { PagedResult } from '@/app/request'
import { type PagingFields, pagedAction } from '@/app/request/actions'
import {
  fetchBuildings,
  floorsByBuilding,
  hasFloors,
  type ProjectBuildings,
  withoutDeletedPlaces,
  type Room,
} from '@/services/buildings'
import { createRoomFilterForKnownUnits } from '@/services/buildings/rooms'
import { sortedByObjIndex, sortedByCreateTime, formatDate, groupBy, parseDeadline, timeDistance } from '@/utils'
import noPicture from '../noPicture.svg'
import { UNFINISHED_PROBLEM_STATUSES, PROBLEM_STATUS } from './actions'
import { ContractorService } from './contractors'
import { problemPlaceInListRow, nameWithSuffix } from './places'
import type { CheckProblemModel } from './records'

/** Fields that a list adds to each problem to show its row. */
export interface ProblemRowTexts {
  /** Address of the thumbnail, or of a placeholder when the problem has no picture. */
  FirstPicUrl: string
  /** The deadline has passed, and the problem isn't rectified. */
  delay: boolean
  timeText: string
  positionText: string
  /** Whether the user has ticked the row. */
  _checked: boolean
}

export type ListedProblem = CheckProblemModel & ProblemRowTexts

const { OPEN, RECTIFIED, UNASSIGNED, DONE } = PROBLEM_STATUS

/** The tabs above a list of problems. A tab without `Status` shows problems in any status. */
export const problemTabs: readonly { title: string; Status?: number }[] = [
  { title: '全部' },
  { title: '待指派', Status: UNASSIGNED },
  { title: '待整改', Status: OPEN },
  { title: '待销项', Status: RECTIFIED },
  { title: '已销项', Status: DONE },
]

/** Filter of a list of problems. The server ignores absent, null and empty fields. */
export interface ProblemFilter {
  ProID?: string
  Status?: number
  IsDeleted?: boolean
  OrderBy?: string
  ContractorsID?: string
  BuildingID?: string
  FloorID?: string
  RoomID?: string
  /** Id of the user, for the problems that wait for him. */
  PendingPersonID?: string
  CreaterID?: string
  CheckProblemType?: number | null
  ProblemLevel?: string
  IsOutDate?: boolean | null
  /** Only problems that aren't rectified yet. */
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

/**
 * The deadline as a list shows it. For a problem that still has to be rectified: the time that is left or has passed
 * since. Otherwise: the date.
 */
export function problemDeadline({
  RectificationDate,
  Status,
}: Pick<CheckProblemModel, 'RectificationDate' | 'Status'>) {
  const deadline = parseDeadline(RectificationDate)
  if (Number.isNaN(deadline.getTime())) return { delay: false, timeText: '' }
  // Some servers send the status as text.
  const status = Number(Status)
  if (!UNFINISHED_PROBLEM_STATUSES.includes(status) || status === RECTIFIED) {
    return { delay: false, timeText: formatDate(deadline, 'yyyy-MM-dd') }
  }
  const now = reactiveNow()
  const delay = deadline < now
  return { delay, timeText: (delay ? '已逾期' : '剩余') + timeDistance(deadline, now) }
}

/**
 * The description as lists show it, with its supplement. All problems of side stations have the same description: only
 * the supplement says what is wrong.
 */
export const fullProblemDescription = ({
  ProblemDescription,
  ProblemSupplement,
}: {
  ProblemDescription?: string | null
  ProblemSupplement?: string | null
}) => [ProblemDescription, ProblemSupplement].filter(Boolean).join(' ')

/** Adds the texts that a list row shows to the problem object itself, not to a copy. */
export function itemDataHandler(problem: CheckProblemModel): asserts problem is ListedProblem {
  Object.assign(problem, {
    ...problemDeadline(problem),
    FirstPicUrl: thumbnailAddressOf(problem.FirstPicUrl) || noPicture,
    positionText: problemPlaceInListRow(problem),
    _checked: false,
  })
}

export function withProblemRowTexts(problem: CheckProblemModel): ListedProblem {
  const row = { ...problem }
  itemDataHandler(row)
  return row
}

/** Creates a tree of buildings, their floors, and the rooms of each floor, sorted by unit. */
export function createBuildingPlaceTree({
  BuildingList,
  FloorList,
  BuildingUnitList,
  RoomList,
}: ProjectBuildings): PlaceNode[] {
  const ofKnownUnits = createRoomFilterForKnownUnits(BuildingUnitList)
  /** Grouped only when a page first reads the rooms of a floor: a project has thousands. */
  let rooms: Map<string, Room[]> | undefined
  function roomsOf(floor: string): PlaceNode[] {
    rooms ??= groupBy(RoomList, ({ FloorID }) => FloorID)
    return ofKnownUnits(sortedByObjIndex(rooms.get(floor) ?? [])).map((room) => ({
      ...room,
      title: (room.UnitName ? `${room.UnitName}-` : '') + room.RoomName,
      children: [],
    }))
  }
  const floors = floorsByBuilding(FloorList)
  return sortedByCreateTime(BuildingList.filter(hasFloors)).map((building) => ({
    ...building,
    title: building.BuildingName,
    children: (floors.get(building.BuildingID) ?? []).map((floor) => {
      let children: PlaceNode[] | undefined
      return {
        ...floor,
        title: nameWithSuffix(floor.FloorName, '层'),
        get children() {
          return (children ??= roomsOf(floor.FloorID))
        },
      }
    }),
  }))
}

const getPage = pagedAction<ProblemFilter, CheckProblemModel>('CheckProblemGetAppAuthPage')

export const ProblemListService = {
  /** Requests a page of the problems that the user may see. */
  async CheckProblemGetAppAuthPage({
    PostContent,
    ...page
  }: PagingFields & { PostContent: ProblemFilter }): Promise<PagedResult<ListedProblem>> {
    const found = await getPage(PostContent, page)
    return { ...found, Items: found.Items.map(withProblemRowTexts) }
  },
  itemDataHandler,
  ContractorList: ContractorService.ContractorList,
  /** The buildings, floors and rooms of a project, for a filter by place. */
  BuildingGetBuildingDetailList: async ({ PostContent: ProID }: { PostContent: string }) =>
    createBuildingPlaceTree(withoutDeletedPlaces(await fetchBuildings(ProID, { ahead: true }))),
}
