import type { StatusTable, TrackingStepLabel } from '@/config/enums'
import { problemFollowUpStates, UNKNOWN_STATE } from '@/services/checkProblems/states'
import { BLACK, GREY, ORANGE, PURE_RED } from '@/style/colors'

const states: StatusTable = {
  ...problemFollowUpStates,
  8: { text: '已关闭', color: GREY },
  9: { text: '已退回', color: GREY },
}

export const houseProblemStatusLabel = (Status: number) => states[Status] ?? UNKNOWN_STATE

export const houseProblemTypes = ['模拟验房', '工地开发', '集中交付', '维修工单'].map((name, index) => ({
  name,
  type: index + 1,
}))

/** The texts of the steps, by `HomeProblemTrackingType`. */
const trackingStatus: StatusTable<string> = {
  1: '创建记录',
  2: '过程反馈',
  3: '整改回复',
  4: '同意销项',
  5: '不同意销项',
  6: '作废问题',
  7: '退回问题',
  8: '关闭问题',
  9: '重新指派',
  10: '待销项',
  11: '撤销',
}

/** The text of a step by its `HomeProblemTrackingType`; undefined for an unknown type. */
export const houseStepText = (type: string | number): string | undefined => trackingStatus[Number(type)]

/** Statuses of an older kind of house inspection, which numbers them differently. */
export const houseInspectionStates: StatusTable = {
  1: { text: '待指派', color: ORANGE },
  2: { text: '待整改', color: PURE_RED },
  3: { text: '待销项', color: '#3399FF' },
  4: { text: '已销项', color: '#66CC00' },
  5: { text: '已作废', color: '#eeeeee' },
  6: { text: '非正常关闭', color: BLACK },
}

export const houseProblemStepLabels: StatusTable<TrackingStepLabel> = {
  1: { text: '创建记录', icon: 'ios-checkmark' },
  2: { text: '问题沟通', icon: 'ios-checkmark' },
  3: { text: '整改回复', icon: 'ios-checkmark', value: '已整改' },
  4: { text: '同意销项', icon: 'ios-checkmark', value: '复验合格' },
  5: { text: '不同意销项', icon: 'ios-close' },
  6: { text: '作废问题', icon: 'ios-close' },
  7: { text: '退回问题', icon: 'ios-close' },
  8: { text: '关闭问题', icon: 'ios-close' },
  9: { text: '问题指派', icon: 'ios-checkmark' },
}
