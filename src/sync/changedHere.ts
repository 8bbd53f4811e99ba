import { session } from '@/native/stores'

const KEY = 'changedHere'

/** What the server has accepted from this phone, by numbers: the phone's date may be set back at any moment. */
interface Changes {
  count: number
  /** By record: which one was its last. */
  last: Record<string, number>
}

const read = () => session<Changes>(KEY) ?? { count: 0, last: {} }

/** The server has accepted what somebody did on this phone to the records of these ids. */
export function noteChanged(...ids: string[]) {
  const { count, last } = read()
  for (const id of ids) last[id] = count + 1
  session(KEY, { count: count + 1, last })
}

export const changesSoFar = () => read().count

/** Tells of which records an answer is out of date that was asked for after so many changes. */
export function changedSince(count: number): (id: string) => boolean {
  const { last } = read()
  return (id) => (last[id] ?? 0) > count
}
