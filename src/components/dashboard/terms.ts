import {
  type DateRange,
  getLastMonth,
  getLastWeek,
  getLastYear,
  getMonTime,
  getThisMonth,
  getThisWeek,
  getThisYear,
} from '@/native/dateRanges'
import { formatDate } from '@/utils'

function quarterFromNow(count: number): DateRange {
  const now = new Date()
  const first = Math.floor(now.getMonth() / 3 + count) * 3
  return {
    startDate: new Date(now.getFullYear(), first, 1),
    endDate: new Date(now.getFullYear(), first + 3, 0, 23, 59, 59),
  }
}

function dayFromNow(count: number): DateRange {
  const now = new Date()
  const day = [now.getFullYear(), now.getMonth(), now.getDate() + count] as const
  return { startDate: new Date(...day), endDate: new Date(...day, 23, 59, 59) }
}

const ranges = {
  昨日: () => dayFromNow(-1),
  今日: () => dayFromNow(0),
  本周: getThisWeek,
  上周: getLastWeek,
  本月: getThisMonth,
  上月: getLastMonth,
  本季度: () => quarterFromNow(0),
  上季度: () => quarterFromNow(-1),
  本年: getThisYear,
  上年: getLastYear,
  上一年: getLastYear,
  近6个月: () => getMonTime(6),
  近1年: () => getMonTime(12),
}

/** A period, by the name that the user sees. */
export type PeriodName = keyof typeof ranges
/** The name of a period, or "全部" for no limits. */
export type PeriodNameOrAll = PeriodName | '全部'

/** Calculates the dates at each call: on a page that stays open over Sunday, "本周" becomes another week. */
export const datesOfPeriod = (term: PeriodName): DateRange => ranges[term]()

/** The period as fields of a request. For "全部" both fields have the value `none`. */
export function periodRequestFields<None extends null | undefined = undefined>(term: PeriodNameOrAll, none?: None) {
  const text = (date: Date) => formatDate(date, 'yyyy/MM/dd hh:mm:ss')
  if (term === '全部') return { StartTime: none as None, EndTime: none as None }
  const { startDate, endDate } = datesOfPeriod(term)
  return { StartTime: text(startDate), EndTime: text(endDate) }
}

interface CodedTerm {
  name: PeriodNameOrAll
  /** The number by which pages pass the period on to each other. */
  code: number
}

/** The periods on the pages about regions and projects, in the order of their list. */
export const REGION_PERIODS: readonly CodedTerm[] = [
  { name: '全部', code: 1 },
  { name: '本年', code: 2 },
  { name: '上年', code: 7 },
  { name: '本周', code: 5 },
  { name: '上周', code: 3 },
  { name: '本月', code: 6 },
  { name: '上月', code: 4 },
]

/** The period for the code with which a page was opened. Without a known code this is last week. */
export const periodNameOfCode = (code?: string | number): PeriodNameOrAll =>
  REGION_PERIODS.find((term) => String(term.code) === String(code))?.name ?? '上周'
