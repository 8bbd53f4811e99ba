import { session } from '@/native/stores'

const KEY = 'changedHere'

/** No answer takes longer. */
const DAY = 86_400_000

const read = () => session<Record<string, number>>(KEY) ?? {}

/** The server has accepted what somebody did on this phone to the records of these ids. */
export function noteChanged(...ids: string[]) {
  const now = Date.now()
  const recent = Object.entries(read()).filter(([, time]) => Math.abs(now - time) < DAY)
  session(KEY, Object.fromEntries([...recent, ...ids.map((id) => [id, now])]))
}

/** Tells of which records an answer is out of date that was asked for at this time. */
export function changedSince(time: number): (id: string) => boolean {
  const now = Date.now()
  const times = new Map(Object.entries(read()))
  return (id) => {
    const changed = times.get(id) ?? 0
    // What lies ahead was noted before the phone's date was set back: it would keep all news away until then.
    return changed > time && changed <= now
  }
}
