import { sortedBy } from './lists'

const MINUTES_OF_HOUR = 60
const MINUTES_OF_DAY = 24 * MINUTES_OF_HOUR

/** Replaces yyyy, MM, dd, hh (00 to 23), mm, ss and ms by the parts of the local time. */
export function formatDate(date: Date, pattern: string): string {
  const parts: Record<string, number> = {
    yyyy: date.getFullYear(),
    MM: date.getMonth() + 1,
    dd: date.getDate(),
    hh: date.getHours(),
    mm: date.getMinutes(),
    ss: date.getSeconds(),
    ms: date.getMilliseconds(),
  }
  return pattern.replace(/yyyy|MM|dd|hh|mm|ss|ms/g, (token) =>
    String(parts[token]).padStart(token === 'ms' ? 3 : token.length, '0'),
  )
}

/** The time between two moments, in its two largest units: "3天4小时". */
export function timeDistance(from: Date, to: Date): string {
  const minutes = Math.floor(Math.abs(from.getTime() - to.getTime()) / 60_000)
  const units: [number, string][] = [
    [Math.floor(minutes / MINUTES_OF_DAY), '天'],
    [Math.floor((minutes % MINUTES_OF_DAY) / MINUTES_OF_HOUR), '小时'],
    [minutes % MINUTES_OF_HOUR, '分钟'],
  ]
  const largest = units.findIndex(([count]) => count > 0)
  if (largest < 0) return '不到1分钟'
  return units
    .slice(largest, largest + 2)
    .filter(([count]) => count > 0)
    .flat()
    .join('')
}

/** Monday and Sunday of the date's week, as "yyyy-MM-dd". */
export function weekBounds(date: Date): [monday: string, sunday: string] {
  const sinceMonday = (date.getDay() + 6) % 7
  const day = (offset: number) =>
    formatDate(new Date(date.getFullYear(), date.getMonth(), date.getDate() - sinceMonday + offset), 'yyyy-MM-dd')
  return [day(0), day(6)]
}

/** The year that the server sends for a missing time. */
const NEVER = '0001'

/**
 * Reads a time of a record; an invalid date if it is missing. Slashes make all browsers read "yyyy-MM-dd" as local
 * time.
 */
export function parseRecordTime(time: string | number): Date {
  if (typeof time === 'number') return new Date(time)
  if (time.startsWith(NEVER)) return new Date(NaN)
  return new Date(time.includes('T') ? time : time.replaceAll('-', '/'))
}

/** Reads a deadline; an invalid date if it is missing. Some servers send only the day: the deadline is then its end. */
export function parseDeadline(deadline: string | null | undefined): Date {
  const date = parseRecordTime(deadline || NaN)
  if (formatDate(date, 'hhmmss') === '000000') date.setHours(23, 59, 59)
  return date
}

/** Formats a time of a record; empty if the time is missing or unreadable. */
export function timeText(time: string | number | null | undefined, pattern = 'yyyy-MM-dd hh:mm'): string {
  const date = parseRecordTime(time || NaN)
  return Number.isNaN(date.getTime()) ? '' : formatDate(date, pattern)
}

/** Formats a time of a record as "yyyy-MM-dd"; empty if the time is missing or unreadable. */
export const dayText = (time: string | number | null | undefined): string => timeText(time, 'yyyy-MM-dd')

export const todayText = (): string => formatDate(new Date(), 'yyyy-MM-dd')

/** A time of a record in ms; 0 if the time is missing or unreadable. */
export const recordTimeInMs = (time: string | number | null | undefined): number =>
  parseRecordTime(time || NaN).getTime() || 0

/** Sorts rows by `CreateTime`, oldest first. Rows without a readable time come before all others. */
export const sortedByCreateTime = <Row extends { CreateTime?: string | number | null }>(rows: readonly Row[]): Row[] =>
  sortedBy(rows, ({ CreateTime }) => recordTimeInMs(CreateTime))
