import type { StatusTable } from '@/config/enums'

const GREY = '#BFBFBF'

export const checkStatus: StatusTable = {
  1: { text: '待整改', color: '#E93F34' },
  2: { text: '待销项', color: '#2C8FEA' },
  3: { text: '待指派', color: '#ff9900' },
  8: { text: '已关闭', color: GREY },
  9: { text: '已退回', color: GREY },
  200: { text: '已销项', color: '#59BBA4' },
  255: { text: '已作废', color: GREY },
}

export const houseStatus = (Status: number) => checkStatus[Status] ?? { text: '', color: GREY }

export const houseProblemTypes = ['模拟验房', '工地开发', '集中交付', '维修工单'].map((name, index) => ({ name, type: index + 1 }))

/** By the type of a record, from 1 on. */
const trackingStatus = [
  '创建记录', '过程反馈', '整改回复', '同意销项', '不同意销项', '作废问题', '退回问题', '关闭问题', '重新指派', '待销项', '撤销',
]

/** What happened to a problem, by the type of its record. */
export const houseStepText = (type: string | number): string | undefined => trackingStatus[Number(type) - 1]
