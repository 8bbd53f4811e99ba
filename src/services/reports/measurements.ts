import { serverAction } from '@/app/request/actions'
import {
  type ReportedPlace,
  type ProjectReportFilter,
  type PercentageFields,
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
  roundedPercent,
} from './statistics'
import { createReportTableRequestFactory } from './table'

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

export type MeasureStatistics = Counts & PercentageFields<1 | 2 | 3 | 4>

const passRate = (points: number, burst = 0) => roundedPercent(points - burst, points)

export const rowWithMeasureRates = <Row extends Counts>(row: Row): Row & MeasureStatistics => ({
  ...row,
  Percentage1: passRate(row.ActualSpotCount, row.BurstCount),
  Percentage2: passRate(row.BuilderActualSpotCount, row.BuilderBurstCount),
  Percentage3: passRate(row.SupervisorActualSpotCount, row.SupervisorBurstCount),
  Percentage4: passRate(row.PartyAActualSpotCount, row.PartyABurstCount),
})

const getSummary = serverAction<ReportPeriod, MeasureSummary>('MeasureGetMeasureCount')

const table = createReportTableRequestFactory<Counts, MeasureStatistics, MeasureSummary>(
  getSummary,
  rowWithMeasureRates,
)

export const getMeasureReportByRegion = table<ReportPeriod, ReportedRegion>('GetRegionMeasureCountList')
export const getMeasureReportByProject = table<RegionReportFilter, ReportedPlace>('GetProjectMeasureCountList')
export const getMeasureReportByBuilding = table<ProjectReportFilter, { BuildingID: string; BuildingName: string }>(
  'GetBuildMeasureCountList',
)
