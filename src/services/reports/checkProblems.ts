import { action } from '@/app/request/actions'
import { highestFirst, onTimeRate, type ReportSpan } from './statistics'

export interface CheckProblemSummary {
  CheckProblemCount: number
  OnTimeRate: number
  OverdueCount: number
}

interface Counts {
  CheckProblemCount: number
  OverdueCount: number
  GroupInspectionCount: number
  GroupInspectionOverdueCount: number
  RegionInspectionCount: number
  RegionInspectionOverdueCount: number
  DailyCheckProblemCount: number
  DailyCheckProblemOverdueCount: number
  /** The inspections of the project's own people; they are shown with the daily ones. */
  ProjectInspectionCount: number
  ProjectInspectionOverdueCount: number
}

/** The rates of all problems, of the group's, the region's and the daily ones. */
export type CheckProblemStatistics = Counts & Record<`Percentage${1 | 2 | 3 | 4}`, number>

interface Region { RegionOrgID: string; RegionOrgName: string }
interface Project { ProID: string; ProName: string }
interface Unit { ContractorsID: string; ContractorsOrgName: string }

export interface ProblemSubmitter {
  CreaterID: string
  CreaterName: string
  ToBeRectifiedCount: number
  PendingRetestCount: number
  SalesItemsCount: number
  CheckProblemCount: number
}

/** A region's report names the region, a project's the project, the group's neither. */
type RegionSpan = ReportSpan & { RegionOrgID: string | null }
type ProjectSpan = ReportSpan & { ProjectID: string | null }

export function withRates<Row extends Counts>(row: Row): Row & CheckProblemStatistics {
  const daily = row.DailyCheckProblemCount + row.ProjectInspectionCount
  const dailyOverdue = row.DailyCheckProblemOverdueCount + row.ProjectInspectionOverdueCount
  return {
    ...row,
    DailyCheckProblemCount: daily,
    DailyCheckProblemOverdueCount: dailyOverdue,
    Percentage1: onTimeRate(row.CheckProblemCount, row.OverdueCount),
    Percentage2: onTimeRate(row.GroupInspectionCount, row.GroupInspectionOverdueCount),
    Percentage3: onTimeRate(row.RegionInspectionCount, row.RegionInspectionOverdueCount),
    Percentage4: onTimeRate(daily, dailyOverdue),
  }
}

const getSummary = action<ReportSpan, CheckProblemSummary>('CheckProblemGetCheckProblemInfo')

/** The figures over the table and its rows, which belong together. */
const withSummary = async <Row>(span: ReportSpan, coming: Promise<Row[]>) => {
  const [summary, rows] = await Promise.all([getSummary(span), coming])
  return { summary, rows }
}

const statistics = <Span extends ReportSpan, Place>(
  key: 'CheckProblemGetRegionCheckProblemStatistics' | 'CheckProblemGetProCheckProblemStatistics',
) => {
  const ask = action<Span, (Place & Counts)[]>(key)
  return (span: Span) =>
    withSummary(span, ask(span).then((rows) => rows.map(withRates).sort(highestFirst('Percentage1'))))
}

export const getRegionProblems = statistics<ReportSpan, Region>('CheckProblemGetRegionCheckProblemStatistics')
export const getProjectProblems = statistics<RegionSpan, Project>('CheckProblemGetRegionCheckProblemStatistics')
export const getUnitProblems = statistics<ProjectSpan, Unit>('CheckProblemGetProCheckProblemStatistics')

const askSubmitters = action<ProjectSpan, ProblemSubmitter[]>('GetProCheckProblemCreaterStatisticsList')

export const getSubmitterProblems = (span: ProjectSpan) =>
  withSummary(span, askSubmitters(span).then((rows) => rows.sort(highestFirst('CheckProblemCount'))))
