import { toFilterRequest } from '@/components/filterSheet'
import { CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import type { FollowUpFilter } from '@/services/checkProblems'

export const LATE_QUICK_FILTER = 0
export const QUALITY_QUICK_FILTER = 3

/** Filters that are combined with those of the sheet. Hidden ones are set only by the page that opens the list. */
const quickFilters: { text: string; isHidden?: true; fields: (user: string) => FollowUpFilter }[] = [
  { text: '已逾期', fields: () => ({ IsOutDate: true, UnRectification: true }) },
  { text: '我创建的', fields: (CreaterID) => ({ CreaterID }) },
  { text: '我整改的', fields: (RectificationID) => ({ RectificationID }) },
  { text: '质量问题', isHidden: true, fields: () => ({ CheckProblemType: CHECK_PROBLEM_TYPE.QUALITY }) },
  { text: '逾期整改', fields: () => ({ IsOutDateRectification: true }) },
]

export const quickFilterOptions = quickFilters.flatMap(({ text, isHidden }, value) =>
  isHidden ? [] : [{ text, value }],
)

/** The values of an empty filter sheet. Days are written as "yyyy-MM-dd". */
export const emptyProblemFilterSheet = {
  CheckProblemType: null as number | null,
  checkBatchValue: '',
  CheckBatchID: '',
  checkItemValue: '',
  CheckItemID: '',
  ProfessionName: '',
  ProfessionID: '',
  buildings: [] as string[],
  startTime: '',
  endTime: '',
}

export type ProblemFilterSheetValues = typeof emptyProblemFilterSheet

export interface ProblemListFilters {
  ProID: string
  Status?: number
  sheet: ProblemFilterSheetValues
  /** Indexes in `quickFilters`, in the order of ticking. If two filters set the same field, the later one counts. */
  quick: readonly number[]
}

/** Converts the chosen filters to the content of the request. */
export function toFollowUpFilter({ ProID, Status, sheet, quick }: ProblemListFilters, user: string): FollowUpFilter {
  const { CheckProblemType, checkBatchValue, CheckBatchID, checkItemValue, CheckItemID, ProfessionID } = sheet
  const asked = toFilterRequest(sheet, {
    Status,
    CheckProblemType,
    checkBatchValue,
    CheckBatchID,
    checkItemValue,
    CheckItemID,
    ProfessionID,
  })
  return Object.assign(asked, { ProID }, ...quick.map((place) => quickFilters[place]!.fields(user))) as FollowUpFilter
}
