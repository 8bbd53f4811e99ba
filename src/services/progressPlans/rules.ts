import { trueShare } from '../reports/statistics'
import type { PlanNode } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

/** How far the report on a node has come. */
export const NODE_STATE = { REPORTED: 1, REJECTED: 2, APPROVED: 4, WAITING: 8 } as const
export const RECORDING_TYPE = { STAGE: 1, COMPLETION: 2 } as const
export const COMPLETED = 2

const WEEK = 604_800_000

type Judged = Pick<PlanNode, 'AuditStatus' | 'PrincipalID' | 'ReviewerID'>

export const canReport = ({ AuditStatus, PrincipalID }: Judged, userId: string | undefined) =>
  (AuditStatus === NODE_STATE.REJECTED || AuditStatus === NODE_STATE.WAITING) && PrincipalID === userId

export const canExamine = ({ AuditStatus, ReviewerID }: Judged, userId: string | undefined) =>
  AuditStatus === NODE_STATE.REPORTED && ReviewerID === userId

/** Where a node stands against its date. "undated": completed, nobody knows when. */
export type Punctuality = 'early' | 'delayed' | 'undated' | 'overdue' | 'soon' | 'ahead'

type Dated = Pick<PlanNode, 'Status' | 'CompleteTime' | 'ActualCompleteTime'>

/** `read` makes ms of a time as its side of the line writes it. */
export function punctualityOf(
  { Status, CompleteTime, ActualCompleteTime }: Dated,
  read: (time: string) => number,
  now = Date.now(),
): Punctuality {
  const due = read(CompleteTime)
  if (Status !== COMPLETED) return due < now ? 'overdue' : due - now < WEEK ? 'soon' : 'ahead'
  const done = ActualCompleteTime ? read(ActualCompleteTime) : NaN
  if (Number.isNaN(done)) return 'undated'
  return done < due ? 'early' : 'delayed'
}

const isDone = (node: Punctuality) => ['early', 'delayed', 'undated'].includes(node)
const isLate = (node: Punctuality) => node === 'delayed' || node === 'overdue'

/** The figures of a plan, a period or a project: every page and report counts nodes like this. */
export function countNodes(nodes: readonly Punctuality[]) {
  const done = nodes.filter(isDone).length
  const late = nodes.filter(isLate).length
  const overdue = nodes.filter((node) => node === 'overdue').length
  /** Done, or overdue: the others may still be in time. */
  const judged = done + overdue
  const onTime = judged - late
  return { count: nodes.length, done, late, overdue, judged, onTime, rate: trueShare(onTime, judged) }
}
