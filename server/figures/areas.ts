import { readTime } from '../action'
import { isSubmitted, pilingDeclarations, type StoredDeclaration } from '../work/piles'
import { foundationPitSchemes } from '../work/foundationPits'
import { type MaterialAcceptance, materialAcceptances } from '../work/materialAcceptances'
import { type Measurement, measurements } from '../work/measurements'
import { EQUIPMENT_STATUS, machinesInUse } from '../work/mechanicalEquipment'
import { type ProcessAcceptance, processAcceptances } from '../work/processAcceptances'
import { figuresOf, punctualityNow, type ScheduleItem, scheduleItems } from '../work/progressPlans'
import { type Counting, isLate, percentOf, punctuality, type ReportCall, reportedProjects, reportedRows } from './report'

const DAY = 24 * 60 * 60 * 1000
const VOID = 255

const acceptances: Counting<ProcessAcceptance> = {
  table: processAcceptances, projectOf: ({ ProID }) => ProID,
  timeOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.DeclareTime,
  counts: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.Status !== VOID,
}

/** The work waits for its acceptance: a day is what it may take. */
export const acceptanceFigures = (call: ReportCall) =>
  punctuality(reportedRows(call, acceptances), ({ ProcessAcceptanceModel: { DeclareTime, EndTime } }) =>
    isLate((readTime(DeclareTime) ?? 0) + DAY, readTime(EndTime)))

const measures: Counting<Measurement> = {
  table: measurements, projectOf: ({ ProID }) => ProID, timeOf: ({ MeasureModel }) => MeasureModel.CreateTime,
}

export function measureFigures(call: ReportCall) {
  const rows = reportedRows(call, measures)
  const lines = rows.flatMap(({ MeasureDetailList }) => MeasureDetailList)
  const sum = (field: 'Total' | 'Burst') => lines.reduce((total, line) => total + Number(line[field] ?? 0), 0)
  const points = sum('Total')
  return { records: rows.length, points, passRate: percentOf(points - sum('Burst'), points) }
}

const materials: Counting<MaterialAcceptance> = {
  table: materialAcceptances, projectOf: ({ ProjectID }) => ProjectID, timeOf: ({ CreateTime }) => CreateTime,
  counts: ({ Status }) => Status !== VOID,
}

/** Accepted at the latest on the day after the planned arrival. */
export const materialFigures = (call: ReportCall) =>
  punctuality(reportedRows(call, materials), ({ PlanDate, AcceptanceTime }) =>
    isLate((readTime(PlanDate) ?? 0) + 2 * DAY, readTime(AcceptanceTime)))

const piling: Counting<StoredDeclaration> = {
  table: pilingDeclarations, projectOf: ({ ProID }) => ProID, timeOf: ({ ApplyTime }) => ApplyTime,
  counts: isSubmitted,
}

/** Declared within a week after the last pile. */
export const pilingFigures = (call: ReportCall) =>
  punctuality(reportedRows(call, piling), ({ JobEndDate, ApplyTime }) =>
    isLate((readTime(JobEndDate) ?? 0) + 7 * DAY, readTime(ApplyTime)))

const nodes: Counting<ScheduleItem> = {
  table: scheduleItems, projectOf: ({ ProID }) => ProID, timeOf: ({ CompleteTime }) => CompleteTime,
}

/** The nodes that were due in the period, and the buildings that are behind their plan now. */
export function scheduleFigures(call: ReportCall) {
  const { judged, onTime } = figuresOf(reportedRows(call, nodes))
  const behind = reportedRows(call, { ...nodes, timeOf: undefined }).filter(node => punctualityNow(node) === 'overdue')
  return { due: judged, onTime, buildingsBehind: new Set(behind.map(node => node.ScheduleID)).size }
}

export function foundationPitFigures(call: ReportCall) {
  const schemes = reportedRows(call, { table: foundationPitSchemes, projectOf: ({ ProID }) => ProID })
  const warnings = schemes.filter(({ ObservationState }) => ObservationState === 1).length
  return { warnings, normal: schemes.length - warnings }
}

export function equipmentFigures(call: ReportCall) {
  const places = new Set(reportedProjects(call).map(({ ProID }) => ProID))
  const machines = machinesInUse(call.store.whole).filter(({ ProjectID }) => places.has(ProjectID))
  return { machines: machines.length, warnings: machines.filter(({ Status }) => Status === EQUIPMENT_STATUS.WARNING).length }
}
