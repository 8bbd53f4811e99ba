import { askedFields } from '@/components/filterSheet'
import { CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import type { QueriedFilter } from '@/services/checkProblems'

export const LATE = 0
export const QUALITY = 3

/** Each adds to what the sheet asks for; the user can tick those that have a place among the chips. */
const quickFilters: { text: string; isHidden?: true; fields: (user: string) => QueriedFilter }[] = [
  { text: '已逾期', fields: () => ({ IsOutDate: true, UnRectification: true }) },
  { text: '我创建的', fields: (CreaterID) => ({ CreaterID }) },
  { text: '我整改的', fields: (RectificationID) => ({ RectificationID }) },
  { text: '质量问题', isHidden: true, fields: () => ({ CheckProblemType: CHECK_PROBLEM_TYPE.QUALITY }) },
  { text: '逾期整改', fields: () => ({ IsOutDateRectification: true }) },
]

export const chips = quickFilters.flatMap(({ text, isHidden }, value) => (isHidden ? [] : [{ text, value }]))

/** What the sheet holds; days as "yyyy-MM-dd". */
export const emptySheet = {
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

export type SheetValues = typeof emptySheet

export interface Wishes {
  ProID: string
  Status?: number
  sheet: SheetValues
  /** Places in the table above, in the order in which they were ticked: a later one wins. */
  quick: readonly number[]
}

/** What the server is asked for. */
export function problemsWith({ ProID, Status, sheet, quick }: Wishes, user: string): QueriedFilter {
  const { CheckProblemType, checkBatchValue, CheckBatchID, checkItemValue, CheckItemID, ProfessionID } = sheet
  const asked = askedFields(sheet, {
    Status,
    CheckProblemType,
    checkBatchValue,
    CheckBatchID,
    checkItemValue,
    CheckItemID,
    ProfessionID,
  })
  return Object.assign(asked, { ProID }, ...quick.map((place) => quickFilters[place]!.fields(user))) as QueriedFilter
}
