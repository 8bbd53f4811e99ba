import { session } from '@/native/stores'

const KEY = 'changedHere'

/**
 * Changes that the server has accepted from this phone. They are numbered, not dated: the phone's date may be set back
 * at any moment.
 */
interface Changes {
  count: number
  /** The number of the last change, by the id of the record. */
  last: Record<string, number>
}

const read = () => session<Changes>(KEY) ?? { count: 0, last: {} }

/**
 * Notes that the server has accepted changes to these records. A download that was requested before must not overwrite
 * them.
 */
export function noteAcceptedRecordChanges(...ids: string[]) {
  const { count, last } = read()
  for (const id of ids) last[id] = count + 1
  session(KEY, { count: count + 1, last })
}

export const countAcceptedChanges = () => read().count

/**
 * Returns a function that is true for the id of a record changed since `countAcceptedChanges` returned `count`. Rows of
 * this record that were requested before the change are out of date.
 */
export function createRecordChangedSinceCheck(count: number): (id: string) => boolean {
  const { last } = read()
  return (id) => (last[id] ?? 0) > count
}
