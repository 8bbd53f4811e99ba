/*
 * Works out the report figures for piling declarations, schedule nodes, foundation pits and
 * machines. The first three describe their table to `reportedRows` and judge the rows it returns;
 * machines are matched with the reported projects here.
 */
import { readTime } from '../action'
import { isSubmitted, pilingDeclarations, type StoredDeclaration } from '../work/piles'
import { foundationPitSchemes } from '../work/foundationPits'
import { EQUIPMENT_STATUS, machinesInUse } from '../work/mechanicalEquipment'
import { figuresOf, punctualityNow, type ScheduleItem, scheduleItems } from '../work/progressPlans'
import { type Counting, isLate, punctuality, type ReportCall, reportedProjects, reportedRows } from './report'

const DAY = 24 * 60 * 60 * 1000

/**
 * Declarations count only once submitted, and the time of application places them in a period.
 */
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
  // Without `timeOf` a node has no date to compare with the period, so nodes due outside it can
  // count as behind, too.
  const behind = reportedRows(call, { ...nodes, timeOf: undefined }).filter(node => punctualityNow(node) === 'overdue')
  // A schedule with three overdue nodes counts once.
  return { due: judged, onTime, buildingsBehind: new Set(behind.map(node => node.ScheduleID)).size }
}

export function foundationPitFigures(call: ReportCall) {
  const schemes = reportedRows(call, { table: foundationPitSchemes, projectOf: ({ ProID }) => ProID })
  // Only state 1 is a warning; any other value counts as normal. Ten schemes with two warnings
  // give eight normal ones.
  const warnings = schemes.filter(({ ObservationState }) => ObservationState === 1).length
  return { warnings, normal: schemes.length - warnings }
}

export function equipmentFigures(call: ReportCall) {
  const places = new Set(reportedProjects(call).map(({ ProID }) => ProID))
  // `store.whole` is not narrowed to the report, so this filter keeps machines of other projects
  // out.
  const machines = machinesInUse(call.store.whole).filter(({ ProjectID }) => places.has(ProjectID))
  // `machines` includes those with a warning, unlike `normal` above.
  return { machines: machines.length, warnings: machines.filter(({ Status }) => Status === EQUIPMENT_STATUS.WARNING).length }
}
