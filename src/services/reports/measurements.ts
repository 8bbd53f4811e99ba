import { action } from '@/app/request/actions'
import {
  type Place,
  type ProjectSpan,
  type Rates,
  type Region,
  type RegionSpan,
  type ReportSpan,
  trueShare,
} from './statistics'
import { tablesOf } from './table'

export interface MeasureSummary {
  ActualRecordCount: number
  ActualSpotCount: number
  PassRate: number
}

/** Numbers of measured points and of points out of tolerance (`Burst…`), in total and for each party. */
type Counts = Record<
  `${'' | 'Builder' | 'Supervisor' | 'PartyA'}${'ActualSpotCount' | 'BurstCount'}` | 'ActualRecordCount',
  number
>

export type MeasureStatistics = Counts & Rates<1 | 2 | 3 | 4>

const passRate = (points: number, burst = 0) => trueShare(points - burst, points)

export const withRates = <Row extends Counts>(row: Row): Row & MeasureStatistics => ({
  ...row,
  Percentage1: passRate(row.ActualSpotCount, row.BurstCount),
  Percentage2: passRate(row.BuilderActualSpotCount, row.BuilderBurstCount),
  Percentage3: passRate(row.SupervisorActualSpotCount, row.SupervisorBurstCount),
  Percentage4: passRate(row.PartyAActualSpotCount, row.PartyABurstCount),
})

const getSummary = action<ReportSpan, MeasureSummary>('MeasureGetMeasureCount')

const table = tablesOf<Counts, MeasureStatistics, MeasureSummary>(getSummary, withRates)

export const getRegionMeasurements = table<ReportSpan, Region>('GetRegionMeasureCountList')
export const getProjectMeasurements = table<RegionSpan, Place>('GetProjectMeasureCountList')
export const getBuildingMeasurements = table<ProjectSpan, { BuildingID: string; BuildingName: string }>(
  'GetBuildMeasureCountList',
)
