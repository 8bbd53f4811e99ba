import type { StatusTable } from '@/config/enums'
import { PROBLEM_STATUS, STEP } from './actions'

const RED = '#FD0C21'
const ORANGE = '#FFA800'
const GREEN = '#00AF66'
const BLUE = '#0096F9'
const DARK = '#303030'
const GREY = '#BFBFBF'

export const problemStates: StatusTable = {
  [PROBLEM_STATUS.OPEN]: { text: '待整改', color: '#E93F34' },
  [PROBLEM_STATUS.RECTIFIED]: { text: '待销项', color: '#2C8FEA' },
  [PROBLEM_STATUS.UNASSIGNED]: { text: '待指派', color: ORANGE },
  [PROBLEM_STATUS.CLOSED]: { text: '已关闭', color: GREY },
  [PROBLEM_STATUS.RETURNED]: { text: '已退回', color: GREY },
  [PROBLEM_STATUS.DONE]: { text: '已销项', color: GREEN },
  [PROBLEM_STATUS.VOID]: { text: '已作废', color: GREY },
}

export const problemSteps: StatusTable = {
  [STEP.REGISTER]: { text: '登记问题', color: BLUE },
  [STEP.COMMUNICATE]: { text: '问题沟通', color: DARK },
  [STEP.REPLY]: { text: '整改回复', color: ORANGE },
  [STEP.AGREE]: { text: '同意销项', color: GREEN },
  [STEP.DISAGREE]: { text: '不同意销项', color: RED },
  [STEP.VOID]: { text: '作废问题', color: DARK },
  [STEP.CLOSE]: { text: '关闭问题', color: DARK },
  [STEP.ASSIGN]: { text: '重新指派', color: ORANGE },
  [STEP.RETURN]: { text: '退回问题', color: RED },
  [STEP.TRANSFER]: { text: '转派问题', color: ORANGE },
  [STEP.CHANGE_DEADLINE]: { text: '调整整改期限', color: BLUE },
}
