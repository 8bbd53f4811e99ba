export const MINUTE = 60 * 1000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** Texts hold Chinese time, wherever the server runs: the building sites are in China. */
const ZONE = '+08:00'
const AHEAD = 8 * HOUR

function timeText(time: Date | number, separator: string): string {
  const text = new Date(Number(time) + AHEAD).toISOString()
  return `${text.slice(0, 10).replaceAll('-', separator)} ${text.slice(11, 19)}`
}

/**
 * Midnight in China at the start of the given day, moved by `days` and `months`. `day` replaces the day of the month.
 */
export function startOfDay(
  time: Date | number,
  { days = 0, months = 0, day }: { days?: number; months?: number; day?: number } = {},
): number {
  const date = new Date(Number(time) + AHEAD)
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + months, (day ?? date.getUTCDate()) + days) - AHEAD
}

/** "yyyy/MM/dd hh:mm:ss" */
export const timeWithSlashes = (time: Date | number = Date.now()) => timeText(time, '/')

/** "yyyy-MM-dd hh:mm:ss" */
export const timeWithDashes = (time: Date | number = Date.now()) => timeText(time, '-')

const pattern = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[T ](\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?))?(Z|[+-]\d{2}:?\d{2})?$/

/**
 * Parses a time from a phone: "yyyy/MM/dd" or "yyyy-MM-dd", with or without the time of day, or ISO 8601. Without a
 * time zone it counts as Chinese time. Null when it can't be read.
 */
export function parseTime(text: unknown): number | null {
  if (typeof text !== 'string') return null
  const [, year, month, day, clock = '00:00:00', zone = ZONE] = pattern.exec(text.trim()) ?? []
  const time = Date.parse(`${year}-${month?.padStart(2, '0')}-${day?.padStart(2, '0')}T${clock}${zone}`)
  return Number.isNaN(time) ? null : time
}

/**
 * Returns a test whether a time lies in this period. An `end` without a time of day includes that whole day. A bound
 * that is null or empty doesn't limit the period.
 */
export function createPeriodFilter(start: unknown, end: unknown): (time: unknown) => boolean {
  const [from, to] = [parseTime(start), parseTime(end)]
  if (from === null && to === null) return () => true
  const isDay = !String(end).includes(':')
  const over = to === null ? Infinity : to + (isDay ? DAY : 1000)
  return (text) => {
    const time = parseTime(text)
    return time !== null && time >= (from ?? -Infinity) && time < over
  }
}
