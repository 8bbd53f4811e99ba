import { type PeriodNameOrAll, periodRequestFields } from '@/components/dashboard'
import { sumOfField, shortPercentageOf } from '@/services/reportViews'
import { formatDate } from '@/utils'

/** The start and end of a period, as request fields. A period that isn't over ends today. */
export const periodFieldsUntilToday = (term: PeriodNameOrAll) => ({
  ...periodRequestFields(term),
  ...(term.startsWith('本') && { EndTime: formatDate(new Date(), 'yyyy/MM/dd') }),
})

/** `ACount`: all problems. `CCount`: how many of `BCount` problems were rectified in time. */
export interface DailyCheckProblemCounts {
  ACount: number
  BCount: number
  CCount: number
}

export const dailyCheckProblemTotals = (rows: readonly (DailyCheckProblemCounts & object)[]) => [
  sumOfField(rows, 'ACount'),
  shortPercentageOf(sumOfField(rows, 'CCount'), sumOfField(rows, 'BCount')),
]
