import { byIndex, groupBy } from '../../utils/lists'
import { total } from '../../utils/numbers'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export interface RoomCounts {
  ToBeRectifiedCount: number
  PendingRetestCount: number
  PassCount: number
}

/** A room, and how many of its problems stand where. */
export interface ProblemRoom extends RoomCounts {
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

/** The first room that the answer names stands for its floor. */
export const floorsOf = <Room extends Pick<ProblemRoom, 'FloorID' | 'FloorName' | 'ObjIndex'>>(
  rooms: readonly Room[],
) =>
  byIndex(
    Array.from(groupBy(rooms, ({ FloorID }) => FloorID).values(), (own): RoomFloor<Room> => {
      const { FloorID, FloorName, ObjIndex } = own[0]!
      return { FloorID, FloorName, ObjIndex, arr: byIndex(own) }
    }),
  )

const ROOM = { UNKNOWN: 0, TO_RECTIFY: 1, TO_RETEST: 2, READY: 3 } as const

/** `threshold`: so many problems have to be done with before a room counts as looked through. */
export function getStaus({ ToBeRectifiedCount, PendingRetestCount, PassCount }: RoomCounts, threshold: number) {
  if (total(ToBeRectifiedCount)) return ROOM.TO_RECTIFY
  if (total(PendingRetestCount)) return ROOM.TO_RETEST
  const passed = total(PassCount)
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

export const groupsOf = (rows: readonly MeasuredChild[]) =>
  Array.from(groupBy(rows, ({ MeasureItemID }) => MeasureItemID).values(), (children): MeasuredGroup => {
    const { MeasureItemID, MeasureItemName, CheckObj } = children[0]!
    const sum = (field: 'SumBurst' | 'SumTatal') => total(...children.map((row) => row[field]))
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
