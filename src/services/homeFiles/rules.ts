import { sortedByObjIndex, groupBy } from '../../utils/lists'
import { sumCounts } from '../../utils/numbers'

// Phone and sample server share this file: import nothing here that runs only on one of them.

export interface RoomProblemCounts {
  ToBeRectifiedCount: number
  PendingRetestCount: number
  PassCount: number
}

/** A room with the number of its problems in each state. */
export interface ProblemRoom extends RoomProblemCounts {
  BuildingID: string
  BuildingName: string
  FloorID: string
  FloorName: string
  RoomID: string
  RoomName: string
  ObjIndex: number
}

export interface RoomFloor<Room> {
  FloorID: string
  FloorName: string
  ObjIndex: number
  arr: Room[]
}

/**
 * Groups rooms by floor, and sorts floors and rooms by `ObjIndex`. The `ObjIndex` of a floor is that of its first room
 * in the list.
 */
export const groupRoomsByFloor = <Room extends Pick<ProblemRoom, 'FloorID' | 'FloorName' | 'ObjIndex'>>(
  rooms: readonly Room[],
) =>
  sortedByObjIndex(
    Array.from(groupBy(rooms, ({ FloorID }) => FloorID).values(), (own): RoomFloor<Room> => {
      const { FloorID, FloorName, ObjIndex } = own[0]!
      return { FloorID, FloorName, ObjIndex, arr: sortedByObjIndex(own) }
    }),
  )

const ROOM = { UNKNOWN: 0, TO_RECTIFY: 1, TO_RETEST: 2, READY: 3 } as const

/** Returns the state of a room. `threshold`: how many problems must have passed before the room counts as ready. */
export function getStaus({ ToBeRectifiedCount, PendingRetestCount, PassCount }: RoomProblemCounts, threshold: number) {
  if (sumCounts(ToBeRectifiedCount)) return ROOM.TO_RECTIFY
  if (sumCounts(PendingRetestCount)) return ROOM.TO_RETEST
  const passed = sumCounts(PassCount)
  return passed && passed >= threshold ? ROOM.READY : ROOM.UNKNOWN
}

export interface MeasuredChild {
  MeasureItemID: string
  MeasureItemName: string
  CheckObj: 1 | 2 | 3
  ChildID: string
  ChildName: string
  /** Points out of tolerance. */
  SumBurst: number
  SumTatal: number
}

export interface MeasuredGroup extends Pick<
  MeasuredChild,
  'MeasureItemID' | 'MeasureItemName' | 'CheckObj' | 'SumBurst' | 'SumTatal'
> {
  expand: boolean
  children: MeasuredChild[]
}

export const groupByMeasureItem = (rows: readonly MeasuredChild[]) =>
  Array.from(groupBy(rows, ({ MeasureItemID }) => MeasureItemID).values(), (children): MeasuredGroup => {
    const { MeasureItemID, MeasureItemName, CheckObj } = children[0]!
    const sum = (field: 'SumBurst' | 'SumTatal') => sumCounts(...children.map((row) => row[field]))
    return {
      MeasureItemID,
      MeasureItemName,
      CheckObj,
      expand: true,
      children,
      SumBurst: sum('SumBurst'),
      SumTatal: sum('SumTatal'),
    }
  })
