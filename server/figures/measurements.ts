/*
 * Counts measurements, their points and their burst points for reports, as totals, by place and by
 * building. The rules in measures tell the shared report code how to assign, select and date a
 * record, and measurementsByProject applies them. The exported reports all start from its result
 * and add up points with countMeasuredPoints, directly or through partyCounts.
 */
import { groupBy } from '../../src/utils/lists'
import { hasMeasuredPoints, type Measurement, measurements } from '../work/measuredQuantity'
import {
  recordsOfAllProjects,
  type ReportCountingRules,
  placeNamingFor,
  createReportRowsByPlace,
  recordsByProject,
  type ReportCall,
  reportedBuildings,
  percentageOf,
} from './report'

const measures: ReportCountingRules<Measurement> = {
  table: measurements,
  projectOf: ({ ProID }) => ProID,
  counts: hasMeasuredPoints,
  timeOf: ({ MeasureModel }) => MeasureModel.CreateTime,
}

export const measurementsByProject = (call: ReportCall) => recordsByProject(call, measures)

export function countMeasuredPoints(rows: readonly Readonly<Measurement>[]) {
  let [points, burst] = [0, 0]
  for (const { MeasureDetailList } of rows) {
    for (const line of MeasureDetailList) {
      // Number keeps this an addition even where a value is text, which += would join on instead.
      // A missing value adds 0.
      points += Number(line.Total ?? 0)
      burst += Number(line.Burst ?? 0)
    }
  }
  return { records: rows.length, points, burst }
}

const PARTY = { BUILDER: 1, SUPERVISOR: 2, OWNER: 3 } as const

/** Counts records and points: of all parties together, and of each party. */
function partyCounts(rows: readonly Readonly<Measurement>[]) {
  const of = (party: number) => countMeasuredPoints(rows.filter(({ MeasureModel }) => MeasureModel.CheckObj === party))
  // The overall figures are counted from all rows and not summed from the parties, so a record
  // with any other CheckObj still counts there.
  const [all, builder, supervisor, owner] = [
    countMeasuredPoints(rows),
    of(PARTY.BUILDER),
    of(PARTY.SUPERVISOR),
    of(PARTY.OWNER),
  ]
  return {
    ActualRecordCount: all.records,
    ActualSpotCount: all.points,
    BurstCount: all.burst,
    BuilderActualSpotCount: builder.points,
    BuilderBurstCount: builder.burst,
    SupervisorActualSpotCount: supervisor.points,
    SupervisorBurstCount: supervisor.burst,
    PartyAActualSpotCount: owner.points,
    PartyABurstCount: owner.burst,
  }
}

export function calculateMeasurementTotals(call: ReportCall) {
  const { records, points, burst } = countMeasuredPoints(recordsOfAllProjects(measurementsByProject(call)))
  // Burst points are the failed ones: with 40 points and 3 burst, the rate is that of 37 in 40.
  return { ActualRecordCount: records, ActualSpotCount: points, PassRate: percentageOf(points - burst, points) }
}

export function measureCountsByPlace(call: ReportCall) {
  const all = measurementsByProject(call)
  return createReportRowsByPlace(call, placeNamingFor(call), (own) => partyCounts(own(all)))
}

export function measureCountsByBuilding(call: ReportCall) {
  const ofBuilding = groupBy(
    recordsOfAllProjects(measurementsByProject(call)),
    ({ MeasureModel }) => MeasureModel.BuildingID,
  )
  // The reported buildings decide the rows, so a building without measurements still gets one,
  // with zeros.
  return reportedBuildings(call).map(({ BuildingID, BuildingName }) => ({
    BuildingID,
    BuildingName,
    ...partyCounts(ofBuilding.get(BuildingID) ?? []),
  }))
}
