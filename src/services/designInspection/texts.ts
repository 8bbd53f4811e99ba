import { thumbnailOf } from '@/app/objectStorage'
import { dayText, deadlineText } from '@/utils'
import noPicture from '../noPicture.svg'
import { DESIGN_STATUS } from './actions'
import { designStates } from './states'
import type { ListedDesignProblem } from './stored'

/** Such a problem has a deadline. */
export const MUST_RECTIFY = 1

const RECTIFICATION_TYPES: Readonly<Record<number, string | undefined>> = {
  [MUST_RECTIFY]: '必改',
  2: '共识不整改',
  3: '设计优化本次不改',
}

/** In the order in which they are offered. */
export const rectificationTypes = Object.entries(RECTIFICATION_TYPES).map(([id, value]) => ({
  id: Number(id),
  value: value!,
}))

export const rectificationText = (type: number | null) => (type === null ? '' : (RECTIFICATION_TYPES[type] ?? ''))

/** "设计问题-设计交圈-标高" */
export const checkItemText = (names: string | null) => (names ?? '').replaceAll(',', '-')

export const designStatus = (Status: number) => designStates[Status] ?? { text: '未知', color: '' }

export interface DesignRowTexts {
  /** Of a small copy, or of the picture that stands in for one. */
  picture: string
  isLate: boolean
  /** How long its principal still has; empty while nobody has to settle it, and without a deadline. */
  overdueText: string
  /** "yyyy-MM-dd" */
  deadline: string
}

/** What a list shows of a problem besides its own fields. */
export function designRow<Problem extends ListedDesignProblem>(problem: Problem): Problem & DesignRowTexts {
  const { Status, RectificationDate, ImgUrl } = problem
  const { isLate, text } = deadlineText(Status === DESIGN_STATUS.OPEN ? RectificationDate : null)
  return {
    ...problem,
    picture: thumbnailOf(ImgUrl) || noPicture,
    isLate,
    overdueText: text,
    deadline: dayText(RectificationDate),
  }
}
