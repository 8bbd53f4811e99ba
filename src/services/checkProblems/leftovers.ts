import { shell } from '@shell'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { deletePhotos } from '@/services/album'
import { Utils } from '@/utils'

/** What the server has accepted and the phone has still to clear away. */
interface Leftover {
  /** Of its draft. */
  saveLocalTime?: string
  /** Those of the app's album leave it. */
  pics: readonly PhotoRecord[]
}

const KEY = 'SENT_CHECK_PROBLEMS'

async function clear({ saveLocalTime, pics }: Leftover) {
  if (saveLocalTime) await DBUtils.deleteStored('t_local_check', { saveLocalTime })
  await deletePhotos(pics)
}

/**
 * Clears away what is left of sent records. It never fails: whatever can't be done now is done after the next record,
 * or by the next synchronisation.
 */
export function clearLeftovers(added: readonly Leftover[] = []): Promise<void> {
  return shell.exclusive('sent check problems', async () => {
    const leftovers = [...(NativeUtil.storage<Leftover[]>(KEY) ?? []), ...added]
    if (!leftovers.length) return
    NativeUtil.storage(KEY, leftovers)
    const remaining: Leftover[] = []
    for (const leftover of leftovers) {
      await clear(leftover).catch((error: unknown) => {
        Utils.showErrorTips(error, 'clearLeftovers')
        remaining.push(leftover)
      })
    }
    NativeUtil.storage(KEY, remaining)
  })
}
