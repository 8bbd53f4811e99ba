import { countPlanNodesByPunctuality, type NodePunctuality } from '../../src/services/progressPlans/rules'
import { groupBy } from '../../src/utils/lists'
import { createPeriodFilter } from '../action'
import { getPlanNodePunctuality, type ScheduleItem, scheduleItems } from '../work/progressPlans'
import {
  recordsOfAllProjects,
  placeNamingFor,
  projectIdAndNameFields,
  createReportRowsByPlace,
  type ReportCall,
  findReportedRecords,
} from './report'

interface Judged {
  node: Readonly<ScheduleItem>
  punctuality: NodePunctuality
  /** Whether the node is due in the period of the report. */
  isDue: boolean
}

/**
 * The plan nodes of each project, also those due outside the period: a building that is behind its plan counts in every
 * period.
 */
export function planNodesByProject(call: ReportCall): Map<string, Judged[]> {
  const isInPeriod = createPeriodFilter(call.content?.StartTime, call.content?.EndTime)
  const judged = findReportedRecords(call, { table: scheduleItems, projectOf: ({ ProID }) => ProID }).map((node) => ({
    node,
    punctuality: getPlanNodePunctuality(node),
    isDue: isInPeriod(node.CompleteTime),
  }))
  return groupBy(judged, ({ node }) => node.ProID)
}

function nodeCounts(rows: readonly Judged[]) {
  const { judged, onTime } = countPlanNodesByPunctuality(
    rows.filter(({ isDue }) => isDue).map(({ punctuality }) => punctuality),
  )
  const behind = rows.filter(({ punctuality }) => punctuality === 'overdue').map(({ node }) => node.ScheduleID)
  return { ACount: judged, BCount: onTime, CCount: new Set(behind).size }
}

export const countPlanNodePunctuality = (call: ReportCall) => nodeCounts(recordsOfAllProjects(planNodesByProject(call)))

export function planNodeCountsByPlace(call: ReportCall) {
  const all = planNodesByProject(call)
  return createReportRowsByPlace(call, placeNamingFor(call, projectIdAndNameFields), (own) => nodeCounts(own(all)))
}
