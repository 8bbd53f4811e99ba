import { NativeUtil } from '@/native'
import type { ConstructionEntry, MeasuredValue, StationProblem, SupervisorLog } from './records'

/** The pages of a record, each with the key under which it finds its list, and the event with which it answers. */
export const CHILD_PAGES = {
  constructions: { route: 'constructionDetail', key: 'constructionDetail', event: 'construction_description' },
  values: { route: 'checkDataDescription', key: 'checkDataDescription', event: 'checkData_description' },
  problems: { route: 'constructionProblemIndex', key: 'checkProblemDescription', event: 'construction_addProblem' },
} as const

export interface StationCheckAnswer<Row> {
  list: Row[]
  /** How many check items, or lines, the page has shown. */
  totol: number
  /** Of check items that are gone from the catalogue: out of sight, it stays in the record. */
  unlisted?: Row[]
}

interface OfItem {
  SupervisorTypeCheckItemID: string
}

export function unlistedOf<Row extends OfItem>(rows: readonly Row[], items: readonly OfItem[]): Row[] {
  const listed = new Set(items.map(({ SupervisorTypeCheckItemID: item }) => item))
  return rows.filter(({ SupervisorTypeCheckItemID: item }) => !listed.has(item))
}

/** What a new problem takes from its record. */
export interface ProblemInfo extends Pick<
  SupervisorLog,
  | 'BuildingID'
  | 'BuildingName'
  | 'BuildingUnitID'
  | 'UnitName'
  | 'FloorID'
  | 'FloorName'
  | 'RoomID'
  | 'RoomName'
  | 'ProjectPicUrl'
  | 'ProjectPicTagJson'
  | 'ProjectID'
  | 'ProjectName'
> {
  checkItemID: string | null
  checkItemName: string | null
}

export const problemInfo = (log: SupervisorLog): ProblemInfo => ({
  BuildingID: log.BuildingID,
  BuildingName: log.BuildingName,
  BuildingUnitID: log.BuildingUnitID,
  UnitName: log.UnitName,
  FloorID: log.FloorID,
  FloorName: log.FloorName,
  RoomID: log.RoomID,
  RoomName: log.RoomName,
  checkItemID: log.SupervisorTypeID,
  checkItemName: log.SupervisorTypeName,
  ProjectPicUrl: log.ProjectPicUrl,
  ProjectPicTagJson: log.ProjectPicTagJson,
  ProjectID: log.ProjectID,
  ProjectName: log.ProjectName,
})

/** The problem pages work on it where it lies; their opener takes it back from there. */
export interface RecordProblems {
  CheckProblemList: StationProblem[]
  info?: ProblemInfo
}

function take<Row>(key: string): Row[] {
  const list = NativeUtil.session<Row[]>(key) ?? []
  NativeUtil.session(key, null)
  return list
}

export const leaveConstructions = (list: readonly ConstructionEntry[]) =>
  NativeUtil.session(CHILD_PAGES.constructions.key, list)
export const takeConstructions = () => take<ConstructionEntry>(CHILD_PAGES.constructions.key)

export const leaveValues = (list: readonly MeasuredValue[]) => NativeUtil.session(CHILD_PAGES.values.key, list)
export const takeValues = () => take<MeasuredValue>(CHILD_PAGES.values.key)

export const leaveProblems = (problems: RecordProblems) => NativeUtil.session(CHILD_PAGES.problems.key, problems)
/** Null when nothing was left. */
export const recordProblems = () => NativeUtil.session<RecordProblems>(CHILD_PAGES.problems.key)
