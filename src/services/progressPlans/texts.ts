import { BLUE, ORANGE, PALE_GREY, PURE_RED, TEAL, VERMILION } from '@/style/colors'
import { dayText, readTime, timeDistance } from '@/utils'
import type { NodeRecording, PlanNode } from './records'
import { COMPLETED, NODE_STATE, punctualityOf, RECORDING_TYPE } from './rules'

/** A node as a timeline shows it. */
export interface TimedNode extends PlanNode {
  timeText: string
  class: '' | 'exceed' | 'surplus'
}

const read = (time: string) => readTime(time).getTime()

export function timedNode(node: PlanNode, now = new Date()): TimedNode {
  const { CompleteTime, ActualCompleteTime } = node
  const due = readTime(CompleteTime || NaN)
  const done = `实际完成${dayText(ActualCompleteTime)}`
  if (Number.isNaN(due.getTime())) return { ...node, timeText: node.Status === COMPLETED ? done : '', class: '', CompleteTime: '' }
  const left = timeDistance(due, now)
  const difference = ActualCompleteTime ? timeDistance(due, readTime(ActualCompleteTime)) : ''
  const [text, look = ''] = ({
    early: [`${done} 提前${difference}`],
    delayed: [`${done} 延期${difference}`],
    undated: [done],
    overdue: [`超时${left}`, 'exceed'],
    soon: [`剩余${left}`, 'surplus'],
    ahead: [`剩余${left}`],
  } as const)[punctualityOf(node, read, now.getTime())]
  return { ...node, timeText: text, class: look, CompleteTime: dayText(CompleteTime) }
}

export const nodeName = ({ NodeBreakdownName, ScheduleItemName }: Pick<PlanNode, 'NodeBreakdownName' | 'ScheduleItemName'>) =>
  `${NodeBreakdownName ?? ''}(${ScheduleItemName ?? ''})`

const UNKNOWN = { text: '未知', color: PALE_GREY }

const { REPORTED, REJECTED, APPROVED, WAITING } = NODE_STATE
const HANDED_OUT = 5

/** How the list of to-dos calls the state of a node. */
const nodeStates: Readonly<Record<number, { text: string; color: string } | undefined>> = {
  [REPORTED]: { text: '待审核', color: ORANGE },
  [REJECTED]: { text: '审核不通过', color: PURE_RED },
  [APPROVED]: { text: '审核通过', color: TEAL },
  [WAITING]: { text: '待汇报', color: '#199ED8' },
}

export const nodeState = ({ AuditStatus }: Pick<PlanNode, 'AuditStatus'>) => nodeStates[AuditStatus] ?? UNKNOWN

const reports: typeof nodeStates = {
  [RECORDING_TYPE.STAGE]: { text: '阶段汇报', color: BLUE },
  [RECORDING_TYPE.COMPLETION]: { text: '完成汇报', color: BLUE },
}

const decisions: typeof nodeStates = {
  [REJECTED]: { text: '审核不通过', color: VERMILION },
  [APPROVED]: { text: '审核通过', color: BLUE },
  [HANDED_OUT]: { text: '待汇报', color: BLUE },
}

/** What a report or a decision is called: a report goes by its kind, whatever has become of it. */
export function recordingLabel({ AuditStatus, RecordingType }: Pick<NodeRecording, 'AuditStatus' | 'RecordingType'>) {
  const isReport = [0, REPORTED, WAITING].includes(AuditStatus)
  return (isReport ? reports[RecordingType] : decisions[AuditStatus]) ?? UNKNOWN
}
