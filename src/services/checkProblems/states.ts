/*
 * Gives each problem status and each kind of step a Chinese label and a colour. Two tables cover
 * the statuses: both take their entries for open, rectified and void problems from the same
 * constants, but colour unassigned and done problems differently. The follow-up table has no entry
 * for closed or returned problems, so a lookup there finds nothing and needs a fallback such as
 * `UNKNOWN_STATE`.
 */
import type { StatusTable } from '@/config/enums'
import { AMBER, AZURE, BLUE, BRICK, GREEN, GREY, TEXT_COLOR, ORANGE, RED, TEAL } from '@/style/colors'
import { PROBLEM_STATUS, PROBLEM_STEP } from './actions'

/**
 * Both status tables hold this very object, so a new text or colour here changes both.
 */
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

/** Texts and colours of the statuses on pages where users follow up problems. */
export const problemFollowUpStates: StatusTable = {
  [PROBLEM_STATUS.OPEN]: OPEN,
  [PROBLEM_STATUS.RECTIFIED]: RECTIFIED,
  [PROBLEM_STATUS.UNASSIGNED]: { text: '待指派', color: ORANGE },
  [PROBLEM_STATUS.DONE]: { text: '已销项', color: TEAL },
  [PROBLEM_STATUS.VOID]: VOID,
}

/** Shown for a status that has no text. */
export const UNKNOWN_STATE = { text: '', color: GREY }

/**
 * Keyed by the kind of step, not by the status that a problem has after it: a number from
 * `PROBLEM_STATUS` would find the wrong text here or none.
 */
export const problemStepTexts: StatusTable = {
  [PROBLEM_STEP.REGISTER]: { text: '登记问题', color: BLUE },
  [PROBLEM_STEP.COMMUNICATE]: { text: '问题沟通', color: TEXT_COLOR },
  [PROBLEM_STEP.REPLY]: { text: '整改回复', color: AMBER },
  [PROBLEM_STEP.AGREE]: { text: '同意销项', color: GREEN },
  [PROBLEM_STEP.DISAGREE]: { text: '不同意销项', color: RED },
  [PROBLEM_STEP.VOID]: { text: '作废问题', color: TEXT_COLOR },
  [PROBLEM_STEP.CLOSE]: { text: '关闭问题', color: TEXT_COLOR },
  [PROBLEM_STEP.ASSIGN]: { text: '重新指派', color: AMBER },
  [PROBLEM_STEP.RETURN]: { text: '退回问题', color: RED },
  [PROBLEM_STEP.TRANSFER]: { text: '转派问题', color: AMBER },
  [PROBLEM_STEP.CHANGE_DEADLINE]: { text: '调整整改期限', color: BLUE },
}
