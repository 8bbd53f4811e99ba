import { thumbnailAddressOf } from '@/app/objectStorage'
import { describeDeadline } from '@/app/presentTime'
import { dayText } from '@/utils'
import noPicture from '../noPicture.svg'
import { DESIGN_PROBLEM_STATUS } from './actions'
import { designProblemStates } from './states'
import type { ListedDesignProblem } from './stored'

/** `RectificationType` of a problem that must be rectified. */
export const MUST_RECTIFY_TYPE = 1

const RECTIFICATION_TYPES: Readonly<Record<number, string | undefined>> = {
  [MUST_RECTIFY_TYPE]: '必改',
  2: '共识不整改',
  3: '设计优化本次不改',
}

/** The choices for `RectificationType`, in the order in which forms offer them. */
export const rectificationTypes = Object.entries(RECTIFICATION_TYPES).map(([id, value]) => ({
  id: Number(id),
  value: value!,
}))

export const rectificationTypeText = (type: number | null) => (type === null ? '' : (RECTIFICATION_TYPES[type] ?? ''))

/** The names of check items, joined for the user: "设计问题-设计交圈-标高" */
export const designCheckItemPathText = (names: string | null) => (names ?? '').replaceAll(',', '-')

export const designProblemStatusLabel = (Status: number) => designProblemStates[Status] ?? { text: '未知', color: '' }

export interface DesignRowTexts {
  /** Address of the thumbnail, or of a placeholder when the problem has no picture. */
  picture: string
  isLate: boolean
  /** The time left until the deadline, or the time since then. Empty if the problem doesn't wait for its principal. */
  overdueText: string
  /** "yyyy-MM-dd" */
  deadline: string
}

/** Adds the fields that a list needs to show the problem's row. */
export function withDesignRowTexts<Problem extends ListedDesignProblem>(problem: Problem): Problem & DesignRowTexts {
  const { Status, RectificationDate, ImgUrl } = problem
  const { isLate, text } = describeDeadline(Status === DESIGN_PROBLEM_STATUS.OPEN ? RectificationDate : null)
  return {
    ...problem,
    picture: thumbnailAddressOf(ImgUrl) || noPicture,
    isLate,
    overdueText: text,
    deadline: dayText(RectificationDate),
  }
}
