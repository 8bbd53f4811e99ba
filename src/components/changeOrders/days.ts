import { formatDate } from '@/utils'

/**
 * The server gets a day as the local time at which it begins in Greenwich: 08:00 in China. West of Greenwich that would
 * be the day before, so there it is the beginning of the day itself.
 */
export function sentDay(day: string | null | undefined): string | null {
  if (!day) return null
  const time = formatDate(new Date(`${day}T00:00:00Z`), 'yyyy-MM-dd hh:mm:ss')
  return time.startsWith(day) ? time : `${day} 00:00:00`
}
