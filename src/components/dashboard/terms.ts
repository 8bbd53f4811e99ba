import {
  type DateRange, getLastMonth, getLastWeek, getLastYear, getThisMonth, getThisWeek, getThisYear,
} from '@/native/dateRanges'

const ranges = {
  本周: getThisWeek, 上周: getLastWeek, 本月: getThisMonth, 上月: getLastMonth, 本年: getThisYear, 上一年: getLastYear,
}

/** A period by the name under which users know it. */
export type Term = keyof typeof ranges

/** As it is now: "本周" of a page that stays open over Sunday is another week. */
export const rangeOf = (term: Term): DateRange => ranges[term]()
