import { action, listOf } from '@/app/request/actions'
import { total } from '@/utils/numbers'
import {
  highestFirst,
  onTimeRate,
  type Place,
  type ProjectSpan,
  type Rates,
  type Region,
  type RegionSpan,
  type ReportSpan,
  withSummary,
} from './statistics'
import { tablesOf } from './table'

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
export type CheckProblemStatistics = Counts & Rates<1 | 2 | 3 | 4>

interface Unit {
  ContractorsID: string
  ContractorsOrgName: string
}

export interface ProblemSubmitter {
  CreaterID: string
  CreaterName: string
  ToBeRectifiedCount: number
  PendingRetestCount: number
  SalesItemsCount: number
  CheckProblemCount: number
}

export function withRates<Row extends Counts>(row: Row): Row & CheckProblemStatistics {
  const daily = total(row.DailyCheckProblemCount, row.ProjectInspectionCount)
  const dailyOverdue = total(row.DailyCheckProblemOverdueCount, row.ProjectInspectionOverdueCount)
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

const table = tablesOf<Counts, CheckProblemStatistics, CheckProblemSummary>(getSummary, withRates)

export const getRegionProblems = table<ReportSpan, Region>('CheckProblemGetRegionCheckProblemStatistics')
export const getProjectProblems = table<RegionSpan, Place>('CheckProblemGetRegionCheckProblemStatistics')
export const getUnitProblems = table<ProjectSpan, Unit>('CheckProblemGetProCheckProblemStatistics')

const askSubmitters = listOf<ProjectSpan, ProblemSubmitter>('GetProCheckProblemCreaterStatisticsList')

export const getSubmitterProblems = (span: ProjectSpan) =>
  withSummary(
    getSummary(span),
    askSubmitters(span).then((rows) => rows.sort(highestFirst('CheckProblemCount'))),
  )
