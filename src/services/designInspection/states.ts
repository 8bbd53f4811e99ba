import type { StatusTable } from '@/config/enums'
import { problemFollowUpStates } from '@/services/checkProblems/states'
import { AMBER, BLUE, GREEN, TEXT_COLOR, RED } from '@/style/colors'

/** Texts and colours by `DESIGN_PROBLEM_STATUS`, taken from the other problems that users follow up. */
export const designProblemStates: StatusTable = {
  1: problemFollowUpStates[1],
  2: problemFollowUpStates[2],
  3: problemFollowUpStates[200],
  4: problemFollowUpStates[3],
  255: problemFollowUpStates[255],
}

export const designStepTexts: StatusTable = {
  1: { text: '创建记录', color: BLUE },
  2: { text: '问题沟通', color: TEXT_COLOR },
  3: { text: '整改回复', color: AMBER },
  4: { text: '同意销项', color: GREEN },
  5: { text: '不同意销项', color: RED },
  6: { text: '作废问题', color: TEXT_COLOR },
  7: { text: '问题审核', color: AMBER },
  8: { text: '编辑记录', color: RED },
}
