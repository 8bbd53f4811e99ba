export interface DateRange {
  startDate: Date
  endDate: Date
}

const WEEK = 604_800_000

/** Days and months may exceed their limits: day 0 is the last day of the month before. */
function range(start: [year: number, month: number, day: number], end: [year: number, month: number, day: number]) {
  return { startDate: new Date(...start), endDate: new Date(...end, 23, 59, 59) }
}

function today(): [year: number, month: number, day: number] {
  const now = new Date()
  return [now.getFullYear(), now.getMonth(), now.getDate()]
}

/** The week from Monday to Sunday: this one for `count` 0, the last one for -1. */
function weekFromNow(count: number): DateRange {
  const [year, month, day] = today()
  const monday = day - ((new Date().getDay() + 6) % 7) + 7 * count
  return range([year, month, monday], [year, month, monday + 6])
}

function months(first: number, count: number): DateRange {
  const [year, month] = today()
  return range([year, month + first, 1], [year, month + first + count, 0])
}

function yearFromNow(count: number): DateRange {
  const year = today()[0] + count
  return range([year, 0, 1], [year, 11, 31])
}

export const getThisWeek = () => weekFromNow(0)
export const getLastWeek = () => weekFromNow(-1)
export const getThisMonth = () => months(0, 1)
export const getLastMonth = () => months(-1, 1)
export const getThisYear = () => yearFromNow(0)
export const getLastYear = () => yearFromNow(-1)

/** The last `count` whole months, without the current one. */
export const getMonTime = (count: number) => months(-count, count)

/** From the same weekday `count` weeks ago to the end of today. */
export function getWeekTime(count = 1): DateRange {
  const start = new Date(Date.now() - count * WEEK)
  return range([start.getFullYear(), start.getMonth(), start.getDate()], today())
}

/** From the same day `count` months ago, or the last day of a shorter month, to the end of today. */
export function getSomeMonTime(count = 1): DateRange {
  const [year, month, day] = today()
  const lastDay = new Date(year, month - count + 1, 0).getDate()
  const { startDate, endDate } = range([year, month - count, Math.min(day, lastDay)], [year, month, day])
  endDate.setMilliseconds(999)
  return { startDate, endDate }
}
