import type { StatusTable } from '@/config/enums'
import { BLUE, ORANGE, PALE_GREY, PURE_RED, TEAL, VERMILION } from '@/style/colors'
import type { NodeRecording, PlanNode } from './records'
import { PLAN_NODE_REPORT_STATE, PLAN_NODE_REPORT_TYPE } from './rules'

const UNKNOWN = { text: '未知', color: PALE_GREY }

const { REPORTED, REJECTED, APPROVED, WAITING } = PLAN_NODE_REPORT_STATE
const HANDED_OUT = 5

/** Texts and colours for a node's `AuditStatus` in the list of to-dos. */
const nodeStates: StatusTable = {
  [REPORTED]: { text: '待审核', color: ORANGE },
  [REJECTED]: { text: '审核不通过', color: PURE_RED },
  [APPROVED]: { text: '审核通过', color: TEAL },
  [WAITING]: { text: '待汇报', color: '#199ED8' },
}

export const planNodeStateLabel = ({ AuditStatus }: Pick<PlanNode, 'AuditStatus'>) => nodeStates[AuditStatus] ?? UNKNOWN

const reports: StatusTable = {
  [PLAN_NODE_REPORT_TYPE.STAGE]: { text: '阶段汇报', color: BLUE },
  [PLAN_NODE_REPORT_TYPE.COMPLETION]: { text: '完成汇报', color: BLUE },
}

const decisions: StatusTable = {
  [REJECTED]: { text: '审核不通过', color: VERMILION },
  [APPROVED]: { text: '审核通过', color: BLUE },
  [HANDED_OUT]: { text: '待汇报', color: BLUE },
}

/** Text and colour for a report or decision. A report is named by its type, a decision by its result. */
export function planNodeRecordingLabel({
  AuditStatus,
  RecordingType,
}: Pick<NodeRecording, 'AuditStatus' | 'RecordingType'>) {
  const isReport = [0, REPORTED, WAITING].includes(AuditStatus)
  return (isReport ? reports[RecordingType] : decisions[AuditStatus]) ?? UNKNOWN
}
