import type { ProblemInfo } from './handOver'
import { positionText } from './progress'
import type { StationProblem } from './records'

/** Where a problem is: wherever its record says. */
export const placeOfProblem = (info: ProblemInfo) => ({
  BuildingID: info.BuildingID || null, BuildingName: info.BuildingName || null,
  BuildingUnitID: info.BuildingUnitID || null, BuildingUnitName: info.UnitName || null, FloorID: info.FloorID || null,
  FloorName: info.FloorName || null, RoomID: info.RoomID || null, RoomName: info.RoomName || null,
  position: positionText(info) || null, ProjectPicUrl: info.ProjectPicUrl, ProjectPicTagJson: info.ProjectPicTagJson ?? [],
})

/** The problems of a record whose place or marks were corrected. */
export const followRecord = (problems: readonly StationProblem[], info: ProblemInfo): StationProblem[] =>
  problems.map((problem) => ({ ...problem, ...placeOfProblem(info) }))
