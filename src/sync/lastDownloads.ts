import { storage } from '@/native/stores'
import { formatDate } from '@/utils'

const KEY = '_last_get_time'

/** By list: the time of its last download, or the time for each of its owners. */
type LastDownloads = Record<string, string | Record<string, string>>

const read = () => storage<LastDownloads>(KEY) ?? {}

const timeOf = (text: string | undefined) => {
  // With dashes, a time without a zone would be read differently by some systems.
  const time = Date.parse((text ?? '').replaceAll('-', '/'))
  return Number.isNaN(time) ? null : time
}

/** Null: never. */
export function lastDownload(list: string): number | null {
  const text = read()[list]
  return timeOf(typeof text === 'string' ? text : undefined)
}

export function noteDownload(list: string, time: number) {
  storage(KEY, { ...read(), [list]: formatDate(new Date(time), 'yyyy-MM-dd hh:mm:ss') })
}

export function lastDownloadsOf(group: string, owners: readonly string[]): Map<string, number | null> {
  const times = read()[group]
  return new Map(owners.map((owner) => [owner, typeof times === 'object' ? timeOf(times[owner]) : null]))
}

export function noteDownloadsOf(group: string, owners: readonly string[], time: number) {
  const known = read()
  const text = formatDate(new Date(time), 'yyyy/MM/dd hh:mm:ss')
  const times = Object.fromEntries(owners.map((owner) => [owner, text]))
  storage(KEY, { ...known, [group]: { ...Object(known[group]) as object, ...times } as Record<string, string> })
}

/** The next download for these owners is a complete one. */
export function forgetDownloads(groups: readonly string[], isForgotten: (owner: string) => boolean) {
  const known = read()
  const kept = groups.flatMap((group) => {
    const times = known[group]
    if (typeof times !== 'object' || !Object.keys(times).some(isForgotten)) return []
    return [[group, Object.fromEntries(Object.entries(times).filter(([owner]) => !isForgotten(owner)))]]
  })
  if (kept.length) storage(KEY, { ...known, ...Object.fromEntries(kept) as LastDownloads })
}
