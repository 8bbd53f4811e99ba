import { action } from '@/app/request/actions'
import {
  onTimeRate,
  type Place,
  type ProjectSpan,
  type Rates,
  type Region,
  type RegionSpan,
  type ReportSpan,
} from './statistics'
import { tablesOf } from './table'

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

export type AcceptanceStatistics = Counts & Rates<1 | 2>

export const withRates = <Row extends Counts>(row: Row): Row & AcceptanceStatistics => ({
  ...row,
  Percentage1: onTimeRate(row.TotalCount, row.OverdueCount),
  Percentage2: onTimeRate(row.TotalCount, row.NotPassCount),
})

const getSummary = action<ReportSpan, AcceptanceSummary>('ProcessAcceptanceGetProcessAcceptanceInfo')

const table = tablesOf<Counts, AcceptanceStatistics, AcceptanceSummary>(getSummary, withRates)

export const getRegionAcceptances = table<ReportSpan, Region>('GetRegionProcessAcceptanceStatistics')
export const getProjectAcceptances = table<RegionSpan, Place>('GetRegionProcessAcceptanceStatistics')
export const getBuildingAcceptances = table<ProjectSpan, { BuildingID: string; BuildingName: string }>(
  'GetProProcessAcceptanceBuildingStatistics',
)
