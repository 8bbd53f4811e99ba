import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { storage } from '@/native/stores'
import { BatchUpdateAppReturnStatus } from '@/services/workbench'

/** Storage key: the `PullID`s of messages that were read, but not yet reported to the server. */
const KEY = 'readMessagesKey'

/** Limits the requests to a server that refuses all reports. */
const MAX_REQUESTS = 20

export const loadUnsentMessageReadMarks = () => storage<string[]>(KEY) ?? []

export const storeMessageReadMarks = (ids: readonly string[]) =>
  storage(KEY, [...new Set([...loadUnsentMessageReadMarks(), ...ids])])

/**
 * Reports the read messages to the server. If it refuses a list, sends the halves separately, so that a refused message
 * does not block the others.
 */
export async function sendMessageReadMarks() {
  const groups = [loadUnsentMessageReadMarks()].filter(({ length }) => length)
  for (let request = 0; request < MAX_REQUESTS; request++) {
    const ids = groups.shift()
    if (!ids || isOffline()) return
    try {
      await BatchUpdateAppReturnStatus({ PostContent: ids })
      storage(
        KEY,
        loadUnsentMessageReadMarks().filter((id) => !ids.includes(id)),
      )
    } catch (error) {
      logFailure(error, '601')
      if (!refusalOf(error)) return
      const middle = Math.ceil(ids.length / 2)
      if (ids.length > 1) groups.push(ids.slice(0, middle), ids.slice(middle))
    }
  }
}
