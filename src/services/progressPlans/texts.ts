/*
 * Turns a plan node into what a timeline shows: a text about its time, a look for that text and
 * the planned day. `planNodePunctuality` decides which case applies, and the code here only words
 * it, so both read dates with the same parser.
 */
import { dayText, parseDeadline, timeDistance } from '@/utils'
import type { PlanNode } from './records'
import { COMPLETED_PLAN_NODE_STATUS, planNodePunctuality } from './rules'

/** A node in a timeline, with a text for the time left, exceeded or saved. */
export interface TimedNode extends PlanNode {
  timeText: string
  class: '' | 'exceed' | 'surplus'
}

const read = (time: string) => parseDeadline(time).getTime()

export function planNodeWithTimeText(node: PlanNode, now = new Date()): TimedNode {
  const { CompleteTime, ActualCompleteTime } = node
  const due = parseDeadline(CompleteTime)
  const done = `实际完成${dayText(ActualCompleteTime)}`
  // Must come before the comparison: `<` is false for NaN, so an unfinished node without a
  // readable date would pass for 'ahead'.
  if (Number.isNaN(due.getTime()))
    return { ...node, timeText: node.Status === COMPLETED_PLAN_NODE_STATUS ? done : '', class: '', CompleteTime: '' }
  const left = timeDistance(due, now)
  const difference = ActualCompleteTime ? timeDistance(due, parseDeadline(ActualCompleteTime)) : ''
  const [text, look = ''] = (
    {
      early: [`${done} 提前${difference}`],
      delayed: [`${done} 延期${difference}`],
      undated: [done],
      overdue: [`超时${left}`, 'exceed'],
      soon: [`剩余${left}`, 'surplus'],
      ahead: [`剩余${left}`],
    } as const
  )[planNodePunctuality(node, read, now.getTime())]
  // The time of day is lost here, so the result can't be compared again to the minute.
  return { ...node, timeText: text, class: look, CompleteTime: dayText(CompleteTime) }
}

export const planNodeName = ({
  NodeBreakdownName,
  ScheduleItemName,
}: Pick<PlanNode, 'NodeBreakdownName' | 'ScheduleItemName'>) => `${NodeBreakdownName ?? ''}(${ScheduleItemName ?? ''})`
