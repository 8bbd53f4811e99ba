import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { listAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'

/** Reads from the server. Without a connection returns what the phone has stored, but never in place of a refusal. */
export async function readFromServerOrPhone<Answer>(
  read: () => Promise<Answer>,
  findStored: () => Promise<Answer | null>,
): Promise<Answer> {
  // Sends no request without a network: it would only show an error.
  const stored = isOffline() ? await findStored() : null
  if (stored) return stored
  try {
    return await read()
  } catch (error) {
    const last = refusalOf(error) ? null : await findStored()
    if (!last) throw error
    logFailure(error)
    return last
  }
}

/**
 * Creates the function for an action that reads settings, such as the kinds of photos that a form asks for. The phone
 * stores the last answer to each request: otherwise a form that is opened without a network would be sent incomplete.
 */
export function settingsAction<Wish, Setting>(key: EndpointKey) {
  const ask = listAction<Wish, Setting>(key)
  return (wish: Wish): Promise<Setting[]> => {
    const storageKey = ['lastAnswer', key, signedInUser()?.OrgModel?.TopOrgID, JSON.stringify(wish)].join(' ')
    return readFromServerOrPhone(
      async () => {
        const answer = await ask(wish)
        NativeUtil.storage(storageKey, answer)
        return answer
      },
      () => Promise.resolve(NativeUtil.storage<Setting[]>(storageKey)),
    )
  }
}
