import { storage } from '@/native/stores'
import { formatDate } from '@/utils'

const KEY = '_last_get_time'

/**
 * Times of the last downloads by list. A list that is downloaded in parts, e.g. by project, has a time for each part.
 */
type LastDownloads = Record<string, string | Record<string, string>>

const read = () => storage<LastDownloads>(KEY) ?? {}

const note = (times: LastDownloads) => storage(KEY, { ...read(), ...times })

const timeOf = (text: string | undefined) => {
  // Some systems read a time with dashes in another time zone.
  const time = Date.parse((text ?? '').replaceAll('-', '/'))
  return Number.isNaN(time) ? null : time
}

/** In minutes: the server's time zone, that of China, is ahead of UTC by this much. */
const SITES_EAST = 8 * 60
const MINUTE = 60_000

/**
 * Formats a time for the server, which reads it in its own time zone. A phone in a zone further east would name a later
 * time and miss changes, so its time is moved back.
 */
function textOf(time: number, pattern: string): string {
  const ahead = -new Date(time).getTimezoneOffset() - SITES_EAST
  return formatDate(new Date(time - Math.max(0, ahead) * MINUTE), pattern)
}

/** In ms; null when the list was never downloaded. */
export function readLastDownloadTime(list: string): number | null {
  const text = read()[list]
  return timeOf(typeof text === 'string' ? text : undefined)
}

export function noteLastDownloadTime(list: string, time: number) {
  note({ [list]: textOf(time, 'yyyy-MM-dd hh:mm:ss') })
}

export function readLastDownloadTimes(group: string, owners: readonly string[]): Map<string, number | null> {
  const times = read()[group]
  return new Map(owners.map((owner) => [owner, typeof times === 'object' ? timeOf(times[owner]) : null]))
}

export function noteLastDownloadTimes(group: string, owners: readonly string[], time: number) {
  const text = textOf(time, 'yyyy/MM/dd hh:mm:ss')
  const times = Object.fromEntries(owners.map((owner) => [owner, text]))
  note({ [group]: { ...(Object(read()[group]) as Record<string, string>), ...times } })
}
