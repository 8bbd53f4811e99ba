import { action } from '@/app/request/actions'
import {
  bestFirst, onTimeRate, type Place, type ProjectSpan, type Rates, type Region, type RegionSpan, type ReportSpan, withSummary,
} from './statistics'

export interface AcceptanceSummary {
  TotalCount: number
  OnTimeRate: number
  OverdueCount: number
}

interface Counts {
  TotalCount: number
  OverdueCount: number
  /** Those that didn't pass at first. */
  NotPassCount: number
}

export type AcceptanceStatistics = Counts & Rates<1 | 2>

export const withRates = <Row extends Counts>(row: Row): Row & AcceptanceStatistics => ({
  ...row,
  Percentage1: onTimeRate(row.TotalCount, row.OverdueCount),
  Percentage2: onTimeRate(row.TotalCount, row.NotPassCount),
})

const getSummary = action<ReportSpan, AcceptanceSummary>('ProcessAcceptanceGetProcessAcceptanceInfo')

const statistics = <Span extends ReportSpan, Row>(
  key: 'GetRegionProcessAcceptanceStatistics' | 'GetProProcessAcceptanceBuildingStatistics',
) => {
  const ask = action<Span, (Row & Counts)[]>(key)
  return (span: Span) => withSummary(getSummary(span), ask(span).then((rows) => bestFirst(rows.map(withRates))))
}

export const getRegionAcceptances = statistics<ReportSpan, Region>('GetRegionProcessAcceptanceStatistics')
export const getProjectAcceptances = statistics<RegionSpan, Place>('GetRegionProcessAcceptanceStatistics')
export const getBuildingAcceptances =
  statistics<ProjectSpan, { BuildingID: string; BuildingName: string }>('GetProProcessAcceptanceBuildingStatistics')
