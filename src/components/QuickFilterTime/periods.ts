import { getLastMonth, getLastWeek, getThisMonth, getThisYear, type DateRange } from '@/native/dateRanges'
import { formatDate } from '@/utils'

/** 1 week, 2 month, 3 quarter, 4 year. */
export type QuickPeriodKind = 1 | 2 | 3 | 4

export interface QuickFilterPeriod {
  /** Null for a range that no quick button stands for. */
  index: QuickPeriodKind | null
  /** "yyyy-MM-dd"; both days belong to the period. */
  StartTime: string | null
  EndTime: string | null
  title?: string
}

const WEEK = 1
/** Months in a period, by its `index`. */
const MONTHS = { 2: 1, 3: 3, 4: 12 } as const

const text = (date: Date) => formatDate(date, 'yyyy-MM-dd')
const texts = (start: Date, end: Date) => ({ StartTime: text(start), EndTime: text(end) })
const textsOf = ({ startDate, endDate }: DateRange) => texts(startDate, endDate)

function dayAfter(day: string, count: number): Date {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  return new Date(year, month - 1, date + count)
}

/** The calendar month, quarter or year that contains the day. */
function calendarPeriod(day: Date, length: 1 | 3 | 12) {
  const first = Math.floor(day.getMonth() / length) * length
  return texts(new Date(day.getFullYear(), first, 1), new Date(day.getFullYear(), first + length, 0))
}

export const createQuickPeriods = () =>
  [
    { title: '周', index: 1, ...textsOf(getLastWeek()) },
    { title: '月', index: 2, ...textsOf(getThisMonth()) },
    { title: '季度', index: 3, ...calendarPeriod(new Date(), 3) },
    { title: '年', index: 4, ...textsOf(getThisYear()) },
  ] satisfies QuickFilterPeriod[]

/** The whole previous month. It counts as a free range, since no quick button stands for it. */
export const lastMonthPeriod = (): QuickFilterPeriod => ({ index: null, ...textsOf(getLastMonth()) })

/** The period of the same kind before (-1) or after (1) this one; null for a free range. */
export function neighbouringQuickPeriod(period: QuickFilterPeriod, direction: -1 | 1): QuickFilterPeriod | null {
  const edge = direction < 0 ? period.StartTime : period.EndTime
  if (!period.index || !edge) return null
  const next = dayAfter(edge, direction)
  if (period.index !== WEEK) return { ...period, ...calendarPeriod(next, MONTHS[period.index]) }
  const other = dayAfter(edge, 7 * direction)
  return { ...period, ...(direction < 0 ? texts(other, next) : texts(next, other)) }
}
