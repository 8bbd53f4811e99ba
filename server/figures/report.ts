import { rateText } from '../../src/services/measuredQuantity/rules'
import { legacyRoundedPercent } from '../../src/services/reports/statistics'
import { groupBy } from '../../src/utils/lists'
import { type Action, action, createPeriodFilter, throwRefusal, type SignedCall } from '../action'
import { projectsOfOrganisation } from '../company/access'
import { buildings, organisations, type Project } from '../company/records'
import type { TableDefinition } from '../store/table'

/** The filters of a report. A filter that is null or left out doesn't limit it. */
export type ReportContent = {
  StartTime?: string | null
  EndTime?: string | null
  RegionOrgID?: string | null
  ProjectID?: string | null
  ParentProjectID?: string | null
  OrderBy?: string | null
} | null

export type ReportCall = SignedCall<ReportContent>

/**
 * An action that returns a report to users with this authority code. Refuses every `OrderBy` but `order`, by which the
 * rows are sorted anyway.
 */
export const reportAction = <Call extends ReportCall = ReportCall>(
  code: string,
  run: (call: Call) => unknown,
  order?: string,
): Action =>
  action<ReportContent>((call) => {
    call.asker.requireRight(code)
    const { OrderBy } = call.content ?? {}
    if (OrderBy && OrderBy !== order) throwRefusal('不支持的排序方式')
    return run(call as Call)
  })

/** The projects of the user's organisation that match the filters of the report. */
export function reportedProjects(call: ReportCall) {
  const { RegionOrgID, ProjectID, ParentProjectID } = call.content ?? {}
  return projectsOfOrganisation(call.store, call.asker.organisation).filter(
    (project) =>
      (!RegionOrgID || project.RegionOrgID === RegionOrgID) &&
      (!ProjectID || project.ProID === ProjectID) &&
      (!ParentProjectID || project.ParentProID === ParentProjectID),
  )
}

/** The buildings that a report covers, sorted by their numbers. */
export function reportedBuildings(call: ReportCall) {
  const projectIds = new Set(reportedProjects(call).map(({ ProID }) => ProID))
  return call.store.whole
    .table(buildings)
    .all()
    .filter(({ ProjectID }) => projectIds.has(ProjectID))
    .sort((one, other) => one.ObjIndex - other.ObjIndex)
}

/** Tells which records of a table count in a report. */
export interface ReportCountingRules<Row extends object> {
  table: TableDefinition<Row>
  projectOf: (row: Row) => string
  /** The time that decides to which period a record belongs. Without it, all records count in every period. */
  timeOf?: (row: Row) => unknown
  /** False for records that count nowhere, such as void ones. */
  counts?: (row: Row) => boolean
}

/** The records that a report covers, by its projects and period. */
export function findReportedRecords<Row extends object>(
  call: ReportCall,
  counting: ReportCountingRules<Row>,
): Readonly<Row>[] {
  const { table, projectOf, timeOf, counts = () => true } = counting
  const projectIds = new Set<unknown>(reportedProjects(call).map(({ ProID }) => ProID))
  const isInPeriod = createPeriodFilter(call.content?.StartTime, call.content?.EndTime)
  return call.store.whole
    .table(table)
    .all()
    .filter((row) => projectIds.has(projectOf(row)) && counts(row) && (!timeOf || isInPeriod(timeOf(row))))
}

export type RecordsByProject<Row> = ReadonlyMap<string, readonly Row[]>

export const recordsByProject = <Row extends object>(
  call: ReportCall,
  counting: ReportCountingRules<Row>,
): RecordsByProject<Readonly<Row>> => groupBy(findReportedRecords(call, counting), counting.projectOf)

export const recordsOfAllProjects = <Row>(records: RecordsByProject<Row>): Row[] => [...records.values()].flat()

export const regionFields = ({ RegionOrgID, AreaOrgName }: Pick<Project, 'RegionOrgID' | 'AreaOrgName'>) => ({
  RegionOrgID,
  RegionOrgName: AreaOrgName,
})
const ofProject = ({ ProID, ProName }: Project) => ({ ProID, ProName })

/** The id and name of a project, in the fields that some tables use for them. */
export const projectIdAndNameFields = ({ ProID, ProName }: Project) => ({ ProjectID: ProID, ProjectName: ProName })

type Naming = (project: Project) => Record<string, string>

/**
 * Returns a function that names the rows of a table: projects if the request has a `RegionOrgID`, otherwise regions.
 */
export const placeNamingFor = ({ content }: ReportCall, project: Naming = ofProject): Naming =>
  'RegionOrgID' in (content ?? {}) ? project : regionFields

/** All regions in use, even without a project, for users who belong to the group itself. Empty for other users. */
const regionsOf = ({
  store,
  asker: {
    organisation: { id, TopOrgID },
  },
}: ReportCall) =>
  id === TopOrgID
    ? store.whole
        .table(organisations)
        .where({ parentid: id, iscompany: true })
        .filter(({ name }) => !name.includes('禁用'))
    : []

/**
 * Makes a row for each region or project, also for those without records. `placeOf` returns the fields that name the
 * region or project, its id first. `figuresOf` gets a function that picks the records of that place.
 */
export function createReportRowsByPlace<Place extends object, Figures extends object>(
  call: ReportCall,
  placeOf: (project: Project) => Place,
  figuresOf: (own: <Row>(records: RecordsByProject<Row>) => Row[]) => Figures,
): (Place & Figures)[] {
  const places = groupBy(reportedProjects(call), (project) => Object.values(placeOf(project))[0] as unknown)
  const rows = Array.from(places.values(), (group) => ({
    ...placeOf(group[0]!),
    ...figuresOf((records) => group.flatMap(({ ProID }) => records.get(ProID) ?? [])),
  }))
  const others = placeOf === (regionFields as unknown) ? regionsOf(call).filter(({ id }) => !places.has(id)) : []
  return [
    ...rows,
    ...others.map(({ id: RegionOrgID, name: AreaOrgName }) => ({
      ...(regionFields({ RegionOrgID, AreaOrgName }) as unknown as Place),
      ...figuresOf(() => []),
    })),
  ]
}

/** `part` of `whole` in percent, with two decimals at most. */
export const percentageOf = (part: number, whole: number) => (whole ? Number(rateText(part / whole)) : 0)

/** The number of rows, the number of late ones, and the share of those in time in whole percent. */
export function punctualityCounts(rows: readonly { isLate: boolean }[]) {
  const overdue = rows.filter(({ isLate }) => isLate).length
  return { count: rows.length, overdue, rate: legacyRoundedPercent(rows.length - overdue, rows.length) }
}
