import { type AnyTerm, spanOf } from '@/components/dashboard'
import { sumOf, trimmedPercent } from '@/services/reportViews'
import { formatDate } from '@/utils'

/** A period that isn't over ends today. */
export const daysOf = (term: AnyTerm) => ({
  ...spanOf(term),
  ...(term.startsWith('本') && { EndTime: formatDate(new Date(), 'yyyy/MM/dd') }),
})

/** Of the problems that are judged by their deadline (`BCount`), `CCount` were rectified in time. */
export interface ProblemCounts {
  ACount: number
  BCount: number
  CCount: number
}

export const problemTotals = (rows: readonly (ProblemCounts & object)[]) => [
  sumOf(rows, 'ACount'),
  trimmedPercent(sumOf(rows, 'CCount'), sumOf(rows, 'BCount')),
]
