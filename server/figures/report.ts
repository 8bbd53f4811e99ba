import { rateText } from '../../src/services/measuredQuantity/rules'
import { share } from '../../src/services/reports/statistics'
import { groupBy } from '../../src/utils/lists'
import { type Action, action, periodTest, refuse, type SignedCall } from '../action'
import { projectsOf } from '../company/access'
import { buildings, organisations, type Project } from '../company/records'
import type { TableDefinition } from '../store/table'

/** What a report page asks for; what is left out or null doesn't narrow it. */
export type ReportWish = {
  StartTime?: string | null
  EndTime?: string | null
  RegionOrgID?: string | null
  ProjectID?: string | null
  ParentProjectID?: string | null
  OrderBy?: string | null
} | null

export type ReportCall = SignedCall<ReportWish>

/** An action for those who hold the right to this report. Its rows stand in `order`, the only one that may be named. */
export const report = <Call extends ReportCall = ReportCall>(
  code: string,
  run: (call: Call) => unknown,
  order?: string,
): Action =>
  action<ReportWish>((call) => {
    call.asker.need(code)
    const { OrderBy } = call.content ?? {}
    if (OrderBy && OrderBy !== order) refuse('不支持的排序方式')
    return run(call as Call)
  })

/** Reports reach as far as lists do: a tap on a figure finds its records. */
export function reportedProjects(call: ReportCall) {
  const { RegionOrgID, ProjectID, ParentProjectID } = call.content ?? {}
  return projectsOf(call.store, call.asker.organisation).filter(
    (project) =>
      (!RegionOrgID || project.RegionOrgID === RegionOrgID) &&
      (!ProjectID || project.ProID === ProjectID) &&
      (!ParentProjectID || project.ParentProID === ParentProjectID),
  )
}

/** In the order in which the sites count them. */
export function reportedBuildings(call: ReportCall) {
  const wanted = new Set(reportedProjects(call).map(({ ProID }) => ProID))
  return call.store.whole
    .table(buildings)
    .all()
    .filter(({ ProjectID }) => wanted.has(ProjectID))
    .sort((one, other) => one.ObjIndex - other.ObjIndex)
}

/** How the records of an area are counted. */
export interface Counting<Row extends object> {
  table: TableDefinition<Row>
  projectOf: (row: Row) => string
  /** By which time a record belongs to a period; without it, it belongs to all. */
  timeOf?: (row: Row) => unknown
  /** False for what is void or a draft. */
  counts?: (row: Row) => boolean
}

/** The records of the wanted projects and period. */
export function reportedRows<Row extends object>(call: ReportCall, counting: Counting<Row>): Readonly<Row>[] {
  const { table, projectOf, timeOf, counts = () => true } = counting
  const wanted = new Set<unknown>(reportedProjects(call).map(({ ProID }) => ProID))
  const isInPeriod = periodTest(call.content?.StartTime, call.content?.EndTime)
  return call.store.whole
    .table(table)
    .all()
    .filter((row) => wanted.has(projectOf(row)) && counts(row) && (!timeOf || isInPeriod(timeOf(row))))
}

export type ByProject<Row> = ReadonlyMap<string, readonly Row[]>

export const recordsByProject = <Row extends object>(
  call: ReportCall,
  counting: Counting<Row>,
): ByProject<Readonly<Row>> => groupBy(reportedRows(call, counting), counting.projectOf)

export const allOf = <Row>(records: ByProject<Row>): Row[] => [...records.values()].flat()

export const ofRegion = ({ RegionOrgID, AreaOrgName }: Pick<Project, 'RegionOrgID' | 'AreaOrgName'>) => ({
  RegionOrgID,
  RegionOrgName: AreaOrgName,
})
const ofProject = ({ ProID, ProName }: Project) => ({ ProID, ProName })

/** Some tables name projects like this. */
export const ofNamedProject = ({ ProID, ProName }: Project) => ({ ProjectID: ProID, ProjectName: ProName })

type Naming = (project: Project) => Record<string, string>

/** A request that names a region asks for its projects; the group's asks for the regions. */
export const levelOf = ({ content }: ReportCall, project: Naming = ofProject): Naming =>
  'RegionOrgID' in (content ?? {}) ? project : ofRegion

/** The group's people see each region in use, also while it has no project. */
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
 * A row for each place, also for one where nothing has happened. The first field of `placeOf` tells places apart;
 * `own` picks a place's records out of those of all projects.
 */
export function placeRows<Place extends object, Figures extends object>(
  call: ReportCall,
  placeOf: (project: Project) => Place,
  figuresOf: (own: <Row>(records: ByProject<Row>) => Row[]) => Figures,
): (Place & Figures)[] {
  const places = groupBy(reportedProjects(call), (project) => Object.values(placeOf(project))[0] as unknown)
  const rows = Array.from(places.values(), (group) => ({
    ...placeOf(group[0]!),
    ...figuresOf((records) => group.flatMap(({ ProID }) => records.get(ProID) ?? [])),
  }))
  const others = placeOf === (ofRegion as unknown) ? regionsOf(call).filter(({ id }) => !places.has(id)) : []
  return [
    ...rows,
    ...others.map(({ id: RegionOrgID, name: AreaOrgName }) => ({
      ...(ofRegion({ RegionOrgID, AreaOrgName }) as unknown as Place),
      ...figuresOf(() => []),
    })),
  ]
}

/** In percent with two decimals at most. */
export const shareOf = (part: number, whole: number) => (whole ? Number(rateText(part / whole)) : 0)

/** How many there are, how many of them are late, and how many aren't, in whole percent. */
export function punctuality(rows: readonly { isLate: boolean }[]) {
  const overdue = rows.filter(({ isLate }) => isLate).length
  return { count: rows.length, overdue, rate: share(rows.length - overdue, rows.length) }
}
