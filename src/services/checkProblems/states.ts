import type { StatusTable } from '@/config/enums'
import { AMBER, AZURE, BLUE, BRICK, GREEN, GREY, INK, ORANGE, RED, TEAL } from '@/style/colors'
import { PROBLEM_STATUS, STEP } from './actions'

const OPEN = { text: '待整改', color: BRICK }
const RECTIFIED = { text: '待销项', color: AZURE }
const VOID = { text: '已作废', color: GREY }

export const problemStates: StatusTable = {
  [PROBLEM_STATUS.OPEN]: OPEN,
  [PROBLEM_STATUS.RECTIFIED]: RECTIFIED,
  [PROBLEM_STATUS.UNASSIGNED]: { text: '待指派', color: AMBER },
  [PROBLEM_STATUS.CLOSED]: { text: '已关闭', color: GREY },
  [PROBLEM_STATUS.RETURNED]: { text: '已退回', color: GREY },
  [PROBLEM_STATUS.DONE]: { text: '已销项', color: GREEN },
  [PROBLEM_STATUS.VOID]: VOID,
}

/** Texts and colours of the statuses on pages where users follow up problems of all areas. */
export const followedStates: StatusTable = {
  [PROBLEM_STATUS.OPEN]: OPEN,
  [PROBLEM_STATUS.RECTIFIED]: RECTIFIED,
  [PROBLEM_STATUS.UNASSIGNED]: { text: '待指派', color: ORANGE },
  [PROBLEM_STATUS.DONE]: { text: '已销项', color: TEAL },
  [PROBLEM_STATUS.VOID]: VOID,
}

/** Shown for a status that has no text. */
export const NO_STATE = { text: '', color: GREY }

export const problemSteps: StatusTable = {
  [STEP.REGISTER]: { text: '登记问题', color: BLUE },
  [STEP.COMMUNICATE]: { text: '问题沟通', color: INK },
  [STEP.REPLY]: { text: '整改回复', color: AMBER },
  [STEP.AGREE]: { text: '同意销项', color: GREEN },
  [STEP.DISAGREE]: { text: '不同意销项', color: RED },
  [STEP.VOID]: { text: '作废问题', color: INK },
  [STEP.CLOSE]: { text: '关闭问题', color: INK },
  [STEP.ASSIGN]: { text: '重新指派', color: AMBER },
  [STEP.RETURN]: { text: '退回问题', color: RED },
  [STEP.TRANSFER]: { text: '转派问题', color: AMBER },
  [STEP.CHANGE_DEADLINE]: { text: '调整整改期限', color: BLUE },
}
