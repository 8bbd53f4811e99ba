/*
 * Requests reports on check problems by region, project, contractor or submitter. The first three
 * come from `table`, which passes the rows through `rowWithProblemRates` and adds the summary of
 * `getSummary`. The report by submitter has no rates, so it joins the same summary with its own
 * sorted rows.
 */
import { serverAction, listAction } from '@/app/request/actions'
import { sumCounts } from '@/utils/numbers'
import {
  createHighestFirstComparer,
  onTimeRate,
  type ReportedPlace,
  type ProjectReportFilter,
  type PercentageFields,
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
  loadReportRowsWithSummary,
} from './statistics'
import { createReportTableRequestFactory } from './table'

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
  /** Problems from inspections by the project itself. Reports add them to those of the daily inspection. */
  ProjectInspectionCount: number
  ProjectInspectionOverdueCount: number
}

/** On-time rates of all problems, and of those found by the group, the region and daily inspections. */
export type CheckProblemStatistics = Counts & PercentageFields<1 | 2 | 3 | 4>

interface Unit {
  ContractorsID: string
  ContractorsOrgName: string
}

/**
 * A person who recorded problems, with their number in total and by state. These rows carry no
 * overdue counts, so no on-time rate can be derived from them.
 */
export interface ProblemSubmitter {
  CreaterID: string
  CreaterName: string
  ToBeRectifiedCount: number
  PendingRetestCount: number
  SalesItemsCount: number
  CheckProblemCount: number
}

/**
 * Adds the project's own inspections to the daily ones and derives the four rates. Apply it only
 * once to a row: `ProjectInspectionCount` stays in the result, so with 3 daily and 2 project
 * problems a second pass would turn 5 into 7.
 */
export function rowWithProblemRates<Row extends Counts>(row: Row): Row & CheckProblemStatistics {
  // `sumCounts` takes a missing count as 0 and text as a number, which a plain `+` would not.
  const daily = sumCounts(row.DailyCheckProblemCount, row.ProjectInspectionCount)
  const dailyOverdue = sumCounts(row.DailyCheckProblemOverdueCount, row.ProjectInspectionOverdueCount)
  // The sums must follow the spread, or the daily counts of the server would replace them.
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

const getSummary = serverAction<ReportPeriod, CheckProblemSummary>('CheckProblemGetCheckProblemInfo')

const table = createReportTableRequestFactory<Counts, CheckProblemStatistics, CheckProblemSummary>(
  getSummary,
  rowWithProblemRates,
)

export const getProblemReportByRegion = table<ReportPeriod, ReportedRegion>(
  'CheckProblemGetRegionCheckProblemStatistics',
)
/**
 * Shares its endpoint with the report by region. The filter of a region makes the difference.
 */
export const getProblemReportByProject = table<RegionReportFilter, ReportedPlace>(
  'CheckProblemGetRegionCheckProblemStatistics',
)
export const getProblemReportByContractor = table<ProjectReportFilter, Unit>('CheckProblemGetProCheckProblemStatistics')

const askSubmitters = listAction<ProjectReportFilter, ProblemSubmitter>('GetProCheckProblemCreaterStatisticsList')

/**
 * Both requests start at once, as the calls are arguments, and both get the whole filter.
 * Submitters with the most problems come first.
 */
export const getProblemReportBySubmitter = (span: ProjectReportFilter) =>
  loadReportRowsWithSummary(
    getSummary(span),
    askSubmitters(span).then((rows) => rows.sort(createHighestFirstComparer('CheckProblemCount'))),
  )
