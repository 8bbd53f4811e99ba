import type { StatusTable } from '@/config/enums'
import { followedStates } from '@/services/checkProblems/states'
import { AMBER, BLUE, GREEN, INK, RED } from '@/style/colors'

/** The texts and colours of other problems that users follow up, by the numbers of `DESIGN_STATUS`. */
export const designStates: StatusTable = {
  1: followedStates[1],
  2: followedStates[2],
  3: followedStates[200],
  4: followedStates[3],
  255: followedStates[255],
}

export const designSteps: StatusTable = {
  1: { text: '创建记录', color: BLUE },
  2: { text: '问题沟通', color: INK },
  3: { text: '整改回复', color: AMBER },
  4: { text: '同意销项', color: GREEN },
  5: { text: '不同意销项', color: RED },
  6: { text: '作废问题', color: INK },
  7: { text: '问题审核', color: AMBER },
  8: { text: '编辑记录', color: RED },
}
