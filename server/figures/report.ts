import { rateText } from '../../src/services/measuredQuantity/rules'
import { type Action, action, periodTest, type SignedCall } from '../action'
import { projectsOf } from '../company/access'
import { OrgType, projects } from '../company/records'
import type { TableDefinition } from '../store/table'

/** What a report page asks for; what is left out or null doesn't narrow it. */
export type ReportWish = {
  StartTime?: string | null
  EndTime?: string | null
  RegionOrgID?: string | null
  ProjectID?: string | null
} | null

export type ReportCall = SignedCall<ReportWish>

/** An action for those who hold the right to this report. */
export const report = (code: string, run: (call: ReportCall) => unknown): Action => action<ReportWish>(call => {
  call.asker.need(code)
  return run(call)
})

/** The owner's people compare their projects with the others of the region; firms see their own. */
function projectsInReach({ store, asker: { organisation } }: ReportCall) {
  const own = projectsOf(store, organisation)
  if (organisation.OrgType !== OrgType.owner) return own
  const regions = new Set(own.map(({ RegionOrgID }) => RegionOrgID))
  return store.table(projects).all().filter(({ RegionOrgID }) => regions.has(RegionOrgID))
}

export function reportedProjects(call: ReportCall) {
  const { RegionOrgID, ProjectID } = call.content ?? {}
  return projectsInReach(call)
    .filter(project => !RegionOrgID || project.RegionOrgID === RegionOrgID)
    .filter(project => !ProjectID || project.ProID === ProjectID)
}

/** How the records of an area are counted. */
export interface Counting<Row extends object> {
  table: TableDefinition<Row>
  projectOf: (row: Row) => unknown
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
  return call.store.whole.table(table).all()
    .filter(row => wanted.has(projectOf(row)) && counts(row) && (!timeOf || isInPeriod(timeOf(row))))
}

/** In whole percent; 0 of nothing. */
export const percentOf = (part: number, whole: number) => (whole ? Math.round((part / whole) * 100) : 0)

/** In percent with two decimals at most. */
export const shareOf = (part: number, whole: number) => (whole ? Number(rateText(part / whole)) : 0)

/** Whether something was done, or is still open, after its deadline. */
export const isLate = (deadline: number | null, done: number | null, now = Date.now()) =>
  deadline !== null && (done ?? now) > deadline

export function punctuality<Row>(rows: readonly Row[], late: (row: Row) => boolean) {
  const overdue = rows.filter(late).length
  return { count: rows.length, overdue, rate: percentOf(rows.length - overdue, rows.length) }
}
