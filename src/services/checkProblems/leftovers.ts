import { shell } from '@shell'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { deletePhotos } from '@/services/album'
import { logHandledError } from '@/utils'

/** A sent problem or step whose draft or photos are still on the phone. */
interface Leftover {
  /** Key of a problem's draft. Absent for a step, which has no draft. */
  saveLocalTime?: string
  /** Photos to delete from the app's album; those that aren't in it are ignored. */
  pics: readonly PhotoRecord[]
}

const KEY = 'SENT_CHECK_PROBLEMS'

async function clear({ saveLocalTime, pics }: Leftover) {
  if (saveLocalTime) await DBUtils.deleteStored('t_local_check', { saveLocalTime })
  await deletePhotos(pics)
}

/**
 * Deletes the drafts of sent problems, and the photos of sent problems and steps from the app's album. If that fails,
 * the next call tries again.
 */
export function deleteSentProblemDraftsAndPhotos(added: readonly Leftover[] = []): Promise<void> {
  return shell.runExclusively('sent check problems', async () => {
    const leftovers = [...(NativeUtil.storage<Leftover[]>(KEY) ?? []), ...added]
    if (!leftovers.length) return
    NativeUtil.storage(KEY, leftovers)
    const remaining: Leftover[] = []
    for (const leftover of leftovers) {
      await clear(leftover).catch((error: unknown) => {
        logHandledError(error, 'clearLeftovers')
        remaining.push(leftover)
      })
    }
    NativeUtil.storage(KEY, remaining)
  })
}
