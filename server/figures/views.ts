import { groupBy } from '../../src/utils/lists'
import { action, timeWithDashes, parseTime, type SignedCall } from '../action'
import { memberships, type Project } from '../company/records'
import { acceptancesByProject } from './acceptances'
import { problemsByProject } from './checkProblems'
import { deliveriesByProject } from './materials'
import { measurementsByProject, countMeasuredPoints } from './measurements'
import {
  recordsOfAllProjects,
  type RecordsByProject,
  createReportRowsByPlace,
  type ReportCall,
  percentageOf,
} from './report'
import { planNodesByProject } from './schedules'

/** The filters of a chart view. One of the first three fields names a region or the whole group. */
interface ViewFilter {
  AreaOrgID?: string | null
  RegionID?: string | null
  RegionOrgID?: string | null
  StartTime?: string | null
  EndTime?: string | null
}

export type ChartCall = SignedCall<ViewFilter | null>

/** Converts the request of a chart view into the request of a report. */
export function toReportCall(call: ChartCall): ReportCall {
  const { AreaOrgID, RegionID, RegionOrgID, StartTime, EndTime } = call.content ?? {}
  const place = AreaOrgID ?? RegionID ?? RegionOrgID
  return {
    ...call,
    content: { StartTime, EndTime, RegionOrgID: place === call.asker.organisation.TopOrgID ? null : place },
  }
}

export const chartRegionFields = ({ RegionOrgID: OrgID, AreaOrgName: OrgName }: Project) => ({ OrgID, OrgName })
/** The fields that name a project in a row. A project that is no part of a larger one is its own parent. */
export const chartProjectFields = ({
  ProID,
  ProName,
  ParentProID: ParentProjectID,
  ParentProName: ParentProjectName,
}: Project) => ({ ProID, ProName, ParentProjectID, ParentProjectName })

interface Area<Row, Counts extends object> {
  records: (call: ReportCall) => RecordsByProject<Row>
  counts: (rows: readonly Row[]) => Counts
  timeOf: (row: Row) => unknown
  /** Whether a record is this firm's own work. `staff`: the accounts of its people. */
  isOwn: (row: Row, firm: { id: string; staff: ReadonlySet<unknown> }) => boolean
}

/** The month as phones expect it, without a leading zero, e.g. "2027-3". */
function monthOf(time: unknown): string {
  const [year, month] = timeWithDashes(parseTime(time) ?? 0).split('-')
  return `${year}-${Number(month)}`
}

/**
 * The actions for the chart views of an area: figures by place or by month. Those in `ofFirm` only count the work of
 * the user's own firm.
 */
function viewsOf<Row, Counts extends object>({ records, counts, timeOf, isOwn }: Area<Row, Counts>) {
  function ownRecords(call: ReportCall): RecordsByProject<Row> {
    const { id } = call.asker.organisation
    const staff = new Set<unknown>(
      call.store.whole
        .table(memberships)
        .where({ OrgID: id })
        .map(({ AccountID }) => AccountID),
    )
    return new Map(
      Array.from(records(call), ([project, rows]) => [project, rows.filter((row) => isOwn(row, { id, staff }))]),
    )
  }
  const asked = (recordsOf: typeof records) => {
    const places = <Place extends object>(placeOf: (project: Project) => Place) =>
      action<ViewFilter | null>((call) => {
        const report = toReportCall(call)
        const all = recordsOf(report)
        return createReportRowsByPlace(report, placeOf, (own) => counts(own(all)))
      })
    const months = (nameOf: (month: string) => object) =>
      action<ViewFilter | null>((call) =>
        Array.from(
          groupBy(recordsOfAllProjects(recordsOf(toReportCall(call))), (row) => monthOf(timeOf(row))),
          ([month, rows]) => ({ ...nameOf(month), ...counts(rows) }),
        ),
      )
    return { places, months }
  }
  return { ...asked(records), ofFirm: asked(ownRecords) }
}

/** Chart views of material deliveries: how many got a verdict, and how many have passed. */
export const deliveryChartActions = viewsOf({
  records: deliveriesByProject,
  timeOf: ({ delivery }) => delivery.AcceptanceTime,
  isOwn: () => false,
  counts: (rows) => ({ PassCount: rows.filter(({ hasPassed }) => hasPassed).length, AcceptanceCount: rows.length }),
})

const inTime = (rows: readonly { isLate: boolean }[]) => rows.filter(({ isLate }) => !isLate).length

/** Chart views of problems. `ACount` and `BCount`: all problems. `CCount`: problems that aren't late. */
export const problemChartActions = viewsOf({
  records: problemsByProject,
  timeOf: ({ problem }) => problem.CreateTime,
  counts: (rows) => ({ ACount: rows.length, BCount: rows.length, CCount: inTime(rows) }),
  isOwn: ({ problem }, { id }) => problem.RectificationOrgID === id,
})

export const acceptanceChartActions = viewsOf({
  records: acceptancesByProject,
  timeOf: ({ acceptance }) => acceptance.ProcessAcceptanceModel.CreateTime,
  counts: (rows) => ({ ACount: inTime(rows), BCount: rows.length, CCount: percentageOf(inTime(rows), rows.length) }),
  isOwn: ({ acceptance }, { staff }) => staff.has(acceptance.ProcessAcceptanceModel.CreaterID),
})

export const measureChartActions = viewsOf({
  records: measurementsByProject,
  timeOf: ({ MeasureModel }) => MeasureModel.CreateTime,
  counts: (rows) => {
    const { points, burst } = countMeasuredPoints(rows)
    return { ACount: points, BCount: burst }
  },
  isOwn: ({ MeasureModel }, { staff }) => staff.has(MeasureModel.CreaterID),
})

/** Chart views of progress plans. `ACount`: overdue nodes. `BCount`: nodes that are due within a week. */
export const scheduleChartActions = viewsOf({
  records: planNodesByProject,
  timeOf: ({ node }) => node.CompleteTime,
  isOwn: () => false,
  counts: (rows) => {
    const count = (wanted: string) => rows.filter(({ punctuality }) => punctuality === wanted).length
    return { ACount: count('overdue'), BCount: count('soon') }
  },
})

export interface CheckItemFilter extends ViewFilter {
  CheckProblemType?: number
  CreateStartTime?: string | null
  CreateEndTime?: string | null
}

/**
 * Counts the problems of one `CheckProblemType` by check item. With `isOfFirm` it only counts those that are assigned
 * to the user's firm.
 */
export const problemCountsByCheckItem = (isOfFirm: boolean) => (call: SignedCall<CheckItemFilter | null>) => {
  const { CheckProblemType, CreateStartTime: StartTime, CreateEndTime: EndTime, RegionOrgID } = call.content ?? {}
  const { id } = call.asker.organisation
  const problems = recordsOfAllProjects(
    problemsByProject(toReportCall({ ...call, content: { StartTime, EndTime, RegionOrgID } })),
  ).filter(
    ({ problem }) => problem.CheckProblemType === CheckProblemType && (!isOfFirm || problem.RectificationOrgID === id),
  )
  return Array.from(groupBy(problems, ({ problem }) => problem.CheckItemID).values(), (rows) => ({
    CheckItemName: rows[0]!.problem.CheckItemName ?? '',
    Count: rows.length,
  }))
}
