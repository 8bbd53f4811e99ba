import type { StatusTable } from '@/config/enums'
import { GREEN, ORANGE, PALE_GREY, PURE_RED, RED } from '@/style/colors'

export const PIT_REVIEW_STATES: StatusTable = {
  1: { text: '待审核', color: ORANGE },
  2: { text: '审核通过', color: GREEN },
  3: { text: '审核不通过', color: RED },
}

const LEAF = '#52C41A'
const UNKNOWN = { text: '未知', color: PALE_GREY }

/** Review states in lists. Some have other colours than on the detail page. */
const rowStates: StatusTable = {
  1: PIT_REVIEW_STATES[1],
  2: { text: '审核通过', color: LEAF },
  3: { text: '审核不通过', color: PURE_RED },
}
export const pitReviewStateLabel = ({ Status }: { Status: number }) => rowStates[Status] ?? UNKNOWN

export const PIT_OBSERVATION_STATES: StatusTable = {
  1: { text: '预警', color: RED },
  2: { text: '正常', color: GREEN },
}

/** Observation states in the list of warnings. They have other colours than on the detail page. */
const warningStates: StatusTable = {
  1: { text: '预警', color: PURE_RED },
  2: { text: '正常', color: LEAF },
}
export const pitWarningStateLabel = (state: number) => warningStates[state] ?? UNKNOWN
