/*
 * Collects what is known about the rooms of a building: the problems in them, counted by status,
 * and the measured results. Problems come from `findFollowedProblems`, narrowed by building, floor
 * or room, and are joined with the rooms by `RoomID`. Measured results don't use the problems;
 * they are reduced to one party for each measure item.
 */
import { PROBLEM_STATUS } from '../../src/services/checkProblems/actions'
import type { MeasuredChild, ProblemRoom, RoomProblemCounts } from '../../src/services/homeFiles/rules'
import { MEASURING_PARTY_IDS } from '../../src/services/measuredQuantity/rules'
import { groupBy } from '../../src/utils/lists'
import type { SignedCall } from '../action'
import { buildings, floors, rooms } from '../company/records'
import type { CheckProblem } from '../work/checkProblems'
import { findMeasurementsWithPoints } from '../work/measuredQuantity'
import { findFollowedProblems } from '../work/problemLists'

const { OPEN, UNASSIGNED, RECTIFIED, DONE } = PROBLEM_STATUS

interface Place {
  BuildingID?: string
  BuildingUnitID?: string
  FloorID?: string
  RoomID?: string
}

export const problemsInPlace = (call: SignedCall<Place>): CheckProblem[] => {
  const { BuildingID, FloorID, RoomID } = call.content
  // Builds a new `content` with these three IDs alone, so other fields of the request, such as
  // `BuildingUnitID`, don't reach the search.
  return findFollowedProblems({ ...call, content: { BuildingID, FloorID, RoomID } })
}

function countsOf(problems: readonly CheckProblem[]): RoomProblemCounts {
  // Problems with a status outside the three counts, such as void ones, are in none of them, so
  // the sum can be smaller than the number of problems.
  const count = (...wanted: number[]) => problems.filter(({ Status }) => wanted.includes(Status)).length
  return { ToBeRectifiedCount: count(OPEN, UNASSIGNED), PendingRetestCount: count(RECTIFIED), PassCount: count(DONE) }
}

/** Rooms are sorted by the index of their floor times this number, plus their own index. No floor has so many rooms. */
const FLOOR = 10_000

/** All rooms of a building or unit with their problem counts, also rooms without a problem. */
export function problemCountsByRoom(call: SignedCall<Place>): ProblemRoom[] {
  const {
    content: { BuildingID = '', BuildingUnitID },
    store,
  } = call
  const places = new Map(
    store
      .table(floors)
      .where({ BuildingID })
      .map((floor) => [floor.FloorID, floor]),
  )
  // Fetches the problems of the whole building once, even if one unit is requested. Those in other
  // units do no harm, because rows are made from the rooms and look up their own problems.
  const problems = groupBy(problemsInPlace({ ...call, content: { BuildingID } }), ({ RoomID }) => RoomID ?? '')
  const BuildingName = store.table(buildings).get(BuildingID)?.BuildingName ?? ''
  return store
    .table(rooms)
    .where({ BuildingID, ...(BuildingUnitID && { BuildingUnitID }) })
    .flatMap((room) => {
      const { RoomID, RoomName, FloorID } = room
      // A room whose floor isn't found is left out, since its name and sort index need the floor.
      // On a floor with index 3, the room with index 2 gets 30002, after every room of floor 2.
      const floor = places.get(FloorID)
      return floor
        ? {
            BuildingID,
            BuildingName,
            FloorID,
            FloorName: floor.FloorName,
            RoomID,
            RoomName,
            ObjIndex: floor.ObjIndex * FLOOR + room.ObjIndex,
            ...countsOf(problems.get(RoomID) ?? []),
          }
        : []
    })
}

/**
 * The measured results of a room. Each measure item shows only one party's results: the owner's, else the supervisor's,
 * else the contractor's.
 */
export function measuredResultsOfRoom({ content: { RoomID }, store }: SignedCall<Place>): MeasuredChild[] {
  // The test for `RoomID` matters when the request has none: measurements without a room would
  // otherwise equal `undefined` and match.
  const ofRoom = findMeasurementsWithPoints(store).filter(
    ({ MeasureModel }) => RoomID && MeasureModel.RoomID === RoomID,
  )
  // The party is chosen separately for each measure item, so one room can show the owner's results
  // for one item and the contractor's for another.
  return Array.from(groupBy(ofRoom, ({ MeasureModel }) => MeasureModel.MeasureItemID).values()).flatMap((records) => {
    // `findLast` makes the last party in the list win, so the order of `MEASURING_PARTY_IDS`
    // decides the precedence. If contractor and supervisor have both measured, the supervisor's
    // results are shown.
    const party = MEASURING_PARTY_IDS.findLast((wanted) =>
      records.some(({ MeasureModel }) => MeasureModel.CheckObj === wanted),
    )
    // Keeps every record of the chosen party, not just one. Detail lines without a measured point
    // are dropped below.
    return records
      .filter(({ MeasureModel }) => MeasureModel.CheckObj === party)
      .flatMap(({ MeasureModel: { MeasureItemID, MeasureItemName, CheckObj }, MeasureDetailList }) =>
        MeasureDetailList.filter(({ Total }) => Total > 0).map((row) => ({
          MeasureItemID,
          MeasureItemName,
          CheckObj,
          ChildID: row.MeasureItemID,
          ChildName: row.MeasureItemName,
          SumBurst: row.Burst,
          SumTatal: row.Total,
        })),
      )
  })
}
