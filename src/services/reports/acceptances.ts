/*
 * Requests reports on process acceptances by region, project or building. Each request made by
 * `table` combines the summary from `getSummary` with rows that `rowWithAcceptanceRates` has
 * extended by two percentages. The rate in the summary comes from the server and isn't derived
 * from the rows.
 */
import { serverAction } from '@/app/request/actions'
import {
  onTimeRate,
  type ReportedPlace,
  type ProjectReportFilter,
  type PercentageFields,
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
} from './statistics'
import { createReportTableRequestFactory } from './table'

export interface AcceptanceSummary {
  TotalCount: number
  OnTimeRate: number
  OverdueCount: number
}

interface Counts {
  TotalCount: number
  OverdueCount: number
  /** Acceptances that didn't pass at the first attempt. */
  NotPassCount: number
}

export type AcceptanceStatistics = Counts & PercentageFields<1 | 2>

/**
 * `onTimeRate` takes the whole and the count to subtract, so it also serves for the acceptances
 * that passed at the first attempt. Of 10 acceptances with 2 overdue and 1 in `NotPassCount`, the
 * rates are 80 and 90.
 */
export const rowWithAcceptanceRates = <Row extends Counts>(row: Row): Row & AcceptanceStatistics => ({
  ...row,
  Percentage1: onTimeRate(row.TotalCount, row.OverdueCount),
  Percentage2: onTimeRate(row.TotalCount, row.NotPassCount),
})

const getSummary = serverAction<ReportPeriod, AcceptanceSummary>('ProcessAcceptanceGetProcessAcceptanceInfo')

const table = createReportTableRequestFactory<Counts, AcceptanceStatistics, AcceptanceSummary>(
  getSummary,
  rowWithAcceptanceRates,
)

export const getAcceptanceReportByRegion = table<ReportPeriod, ReportedRegion>('GetRegionProcessAcceptanceStatistics')
/**
 * Uses the same endpoint as the report by region; only the filter and the type of the rows differ.
 */
export const getAcceptanceReportByProject = table<RegionReportFilter, ReportedPlace>(
  'GetRegionProcessAcceptanceStatistics',
)
export const getAcceptanceReportByBuilding = table<ProjectReportFilter, { BuildingID: string; BuildingName: string }>(
  'GetProProcessAcceptanceBuildingStatistics',
)
