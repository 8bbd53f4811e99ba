import { action } from '@/app/request/actions'
import {
  bestFirst, type Place, type ProjectSpan, type Rates, type Region, type RegionSpan, type ReportSpan, trueShare, withSummary,
} from './statistics'

export interface MeasureSummary {
  ActualRecordCount: number
  ActualSpotCount: number
  PassRate: number
}

/** All points and those out of tolerance, of everybody and of each party. */
type Counts = Record<`${'' | 'Builder' | 'Supervisor' | 'PartyA'}${'ActualSpotCount' | 'BurstCount'}` | 'ActualRecordCount', number>

export type MeasureStatistics = Counts & Rates<1 | 2 | 3 | 4>

const passRate = (points: number, burst: number) => trueShare(points - burst, points)

export const withRates = <Row extends Counts>(row: Row): Row & MeasureStatistics => ({
  ...row,
  Percentage1: passRate(row.ActualSpotCount, row.BurstCount),
  Percentage2: passRate(row.BuilderActualSpotCount, row.BuilderBurstCount),
  Percentage3: passRate(row.SupervisorActualSpotCount, row.SupervisorBurstCount),
  Percentage4: passRate(row.PartyAActualSpotCount, row.PartyABurstCount),
})

const getSummary = action<ReportSpan, MeasureSummary>('MeasureGetMeasureCount')

const statistics = <Span extends ReportSpan, Row>(
  key: 'GetRegionMeasureCountList' | 'GetProjectMeasureCountList' | 'GetBuildMeasureCountList',
) => {
  const ask = action<Span, (Row & Counts)[]>(key)
  return (span: Span) => withSummary(getSummary(span), ask(span).then((rows) => bestFirst(rows.map(withRates))))
}

export const getRegionMeasurements = statistics<ReportSpan, Region>('GetRegionMeasureCountList')
export const getProjectMeasurements = statistics<RegionSpan, Place>('GetProjectMeasureCountList')
export const getBuildingMeasurements =
  statistics<ProjectSpan, { BuildingID: string; BuildingName: string }>('GetBuildMeasureCountList')
