import { roundedPercent } from '../reports/statistics'
import type { PlanNode } from './records'

// Phone and sample server share this file: import nothing here that runs only on one of them.

/** States of a node's report, in `AuditStatus`. `WAITING`: a report is expected. */
export const PLAN_NODE_REPORT_STATE = { REPORTED: 1, REJECTED: 2, APPROVED: 4, WAITING: 8 } as const
export const PLAN_NODE_REPORT_TYPE = { STAGE: 1, COMPLETION: 2 } as const
export const COMPLETED_PLAN_NODE_STATUS = 2

const WEEK = 604_800_000

type TurnFields = Pick<PlanNode, 'AuditStatus' | 'PrincipalID' | 'ReviewerID'>

export const canReport = ({ AuditStatus, PrincipalID }: TurnFields, userId: string | undefined) =>
  (AuditStatus === PLAN_NODE_REPORT_STATE.REJECTED || AuditStatus === PLAN_NODE_REPORT_STATE.WAITING) &&
  PrincipalID === userId

export const canExamine = ({ AuditStatus, ReviewerID }: TurnFields, userId: string | undefined) =>
  AuditStatus === PLAN_NODE_REPORT_STATE.REPORTED && ReviewerID === userId

/** A node compared with its planned date. "undated": completed, but the date of completion is unknown. */
export type NodePunctuality = 'early' | 'delayed' | 'undated' | 'overdue' | 'soon' | 'ahead'

type Dated = Pick<PlanNode, 'Status' | 'CompleteTime' | 'ActualCompleteTime'>

/** Compares a node with its planned date. `read` converts a time to ms: phone and server use different formats. */
export function planNodePunctuality(
  { Status, CompleteTime, ActualCompleteTime }: Dated,
  read: (time: string) => number,
  now = Date.now(),
): NodePunctuality {
  const due = read(CompleteTime)
  if (Status !== COMPLETED_PLAN_NODE_STATUS) return due < now ? 'overdue' : due - now < WEEK ? 'soon' : 'ahead'
  const done = ActualCompleteTime ? read(ActualCompleteTime) : NaN
  if (Number.isNaN(done)) return 'undated'
  return done < due ? 'early' : 'delayed'
}

const isDone = (node: NodePunctuality) => ['early', 'delayed', 'undated'].includes(node)
const isLate = (node: NodePunctuality) => node === 'delayed' || node === 'overdue'

/** Counts the nodes of a plan, a period or a project, and calculates the percentage that is on time. */
export function countPlanNodesByPunctuality(nodes: readonly NodePunctuality[]) {
  const done = nodes.filter(isDone).length
  const late = nodes.filter(isLate).length
  const overdue = nodes.filter((node) => node === 'overdue').length
  /** Completed and overdue nodes. Other nodes don't affect the percentage: they may still be completed on time. */
  const judged = done + overdue
  const onTime = judged - late
  return { count: nodes.length, done, late, overdue, judged, onTime, rate: roundedPercent(onTime, judged) }
}
