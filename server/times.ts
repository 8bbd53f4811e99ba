const twoDigits = (value: number) => String(value).padStart(2, '0')

function timeText(time: Date | number, separator: string): string {
  const date = new Date(time)
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join(separator)
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`
}

/** "yyyy/MM/dd hh:mm:ss" */
export const slashTime = (time: Date | number = Date.now()) => timeText(time, '/')

/** "yyyy-MM-dd hh:mm:ss" */
export const dashTime = (time: Date | number = Date.now()) => timeText(time, '-')

/**
 * Reads a time as phones send it: either form above, with or without the time of day, or ISO 8601. A time without a
 * zone is local. Null when there is none, or none that can be read.
 */
export function readTime(text: unknown): number | null {
  if (typeof text !== 'string') return null
  // A date alone with dashes would be read as UTC.
  const time = Date.parse(text.includes('T') ? text : text.replaceAll('-', '/'))
  return Number.isNaN(time) ? null : time
}
