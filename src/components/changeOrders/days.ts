import { formatDate } from '@/utils'

/**
 * Converts a day to the time that the server expects: midnight in Greenwich as local time, so 08:00 in China. West of
 * Greenwich this would be the day before: there it returns local midnight.
 */
export function dayAsServerTime(day: string | null | undefined): string | null {
  if (!day) return null
  const time = formatDate(new Date(`${day}T00:00:00Z`), 'yyyy-MM-dd hh:mm:ss')
  return time.startsWith(day) ? time : `${day} 00:00:00`
}
