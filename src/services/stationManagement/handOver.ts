import { NativeUtil } from '@/native'
import type { ConstructionEntry, MeasuredValue, StationProblem, SupervisorLog } from './records'

/** Pages for the parts of a record. `key` names their data in the session; `event` tells the form about a change. */
export const STATION_CHILD_PAGES = {
  constructions: { route: 'constructionDetail', key: 'constructionDetail', event: 'construction_description' },
  values: { route: 'checkDataDescription', key: 'checkDataDescription', event: 'checkData_description' },
  problems: { route: 'constructionProblemIndex', key: 'checkProblemDescription', event: 'construction_addProblem' },
} as const

export interface StationCheckAnswer<Row> {
  list: Row[]
  /** Number of check items or lines on the page, filled or not. */
  totol: number
  /**
   * Rows of check items that were deleted from the catalogue. The page doesn't show them, but the record keeps them.
   */
  unlisted?: Row[]
}

interface OfItem {
  SupervisorTypeCheckItemID: string
}

export function rowsOfDeletedCheckItems<Row extends OfItem>(rows: readonly Row[], items: readonly OfItem[]): Row[] {
  const listed = new Set(items.map(({ SupervisorTypeCheckItemID: item }) => item))
  return rows.filter(({ SupervisorTypeCheckItemID: item }) => !listed.has(item))
}

/** Fields that a new problem gets from the record in which it is found. */
export interface ProblemFieldsOfStation extends Pick<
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

export const problemFieldsOfStation = (log: SupervisorLog): ProblemFieldsOfStation => ({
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

/**
 * The unsent problems of the record in the form. The problem pages change them in the session, where the form reads
 * them again.
 */
export interface StationProblemsInSession {
  CheckProblemList: StationProblem[]
  info?: ProblemFieldsOfStation
}

function takeFromSession<Row>(key: string): Row[] {
  const list = NativeUtil.session<Row[]>(key) ?? []
  NativeUtil.session(key, null)
  return list
}

export const putStationConstructionsInSession = (list: readonly ConstructionEntry[]) =>
  NativeUtil.session(STATION_CHILD_PAGES.constructions.key, list)
export const takeStationConstructionsFromSession = () =>
  takeFromSession<ConstructionEntry>(STATION_CHILD_PAGES.constructions.key)

export const putStationMeasurementsInSession = (list: readonly MeasuredValue[]) =>
  NativeUtil.session(STATION_CHILD_PAGES.values.key, list)
export const takeStationMeasurementsFromSession = () => takeFromSession<MeasuredValue>(STATION_CHILD_PAGES.values.key)

export const putStationProblemsInSession = (problems: StationProblemsInSession) =>
  NativeUtil.session(STATION_CHILD_PAGES.problems.key, problems)
/** Returns null if the session holds no `StationProblemsInSession`. */
export const readStationProblemsInSession = () =>
  NativeUtil.session<StationProblemsInSession>(STATION_CHILD_PAGES.problems.key)
