import { storage } from '@/native/stores'
import { formatDate } from '@/utils'

const KEY = '_last_get_time'

/** By list: the time of its last download, or the time for each of its owners. */
type LastDownloads = Record<string, string | Record<string, string>>

const read = () => storage<LastDownloads>(KEY) ?? {}

const note = (times: LastDownloads) => storage(KEY, { ...read(), ...times })

const timeOf = (text: string | undefined) => {
  // With dashes, a time without a zone would be read differently by some systems.
  const time = Date.parse((text ?? '').replaceAll('-', '/'))
  return Number.isNaN(time) ? null : time
}

/** The sites and their server are in China. */
const SITES_EAST = 8 * 60
const MINUTE = 60_000

/**
 * These texts name no time zone. From a phone that is set further east the server would read a later time, and what changed
 * in between would never come; so it gets an earlier one.
 */
function textOf(time: number, pattern: string): string {
  const ahead = -new Date(time).getTimezoneOffset() - SITES_EAST
  return formatDate(new Date(time - Math.max(0, ahead) * MINUTE), pattern)
}

/** Null: never. */
export function lastDownload(list: string): number | null {
  const text = read()[list]
  return timeOf(typeof text === 'string' ? text : undefined)
}

export function noteDownload(list: string, time: number) {
  note({ [list]: textOf(time, 'yyyy-MM-dd hh:mm:ss') })
}

export function lastDownloadsOf(group: string, owners: readonly string[]): Map<string, number | null> {
  const times = read()[group]
  return new Map(owners.map((owner) => [owner, typeof times === 'object' ? timeOf(times[owner]) : null]))
}

export function noteDownloadsOf(group: string, owners: readonly string[], time: number) {
  const text = textOf(time, 'yyyy/MM/dd hh:mm:ss')
  const times = Object.fromEntries(owners.map((owner) => [owner, text]))
  note({ [group]: { ...(Object(read()[group]) as Record<string, string>), ...times } })
}
