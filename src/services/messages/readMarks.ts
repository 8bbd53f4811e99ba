import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { storage } from '@/native/stores'
import { BatchUpdateAppReturnStatus } from '@/services/workbench'

/** The `PullID`s of messages that were read, but not reported yet. */
const KEY = 'readMessagesKey'

/** A server that refuses everything is left in peace after so many requests. */
const REQUESTS_MOST = 20

export const waitingMarks = () => storage<string[]>(KEY) ?? []

export const keepMarks = (ids: readonly string[]) => storage(KEY, [...new Set([...waitingMarks(), ...ids])])

/** Reports what waits. What the server refuses among others is found by halves, so that the others get through. */
export async function reportMarks() {
  const groups = [waitingMarks()].filter(({ length }) => length)
  for (let request = 0; request < REQUESTS_MOST; request++) {
    const ids = groups.shift()
    if (!ids || isOffline()) return
    try {
      await BatchUpdateAppReturnStatus({ PostContent: ids })
      storage(
        KEY,
        waitingMarks().filter((id) => !ids.includes(id)),
      )
    } catch (error) {
      logFailure(error, '601')
      if (!refusalOf(error)) return
      const middle = Math.ceil(ids.length / 2)
      if (ids.length > 1) groups.push(ids.slice(0, middle), ids.slice(middle))
    }
  }
}
