import { ref } from 'vue'
import { shell } from '@shell'
import { countUnsentWork } from '@/services/clearing'
import { countDrafts } from '@/services/drafts'
import { readUnfinishedSyncSteps } from '@/sync/unfinished'
import { countUnsentRecords } from '@/sync/waiting'
import { logHandledError } from '@/utils'

/**
 * Counts the drafts and the unsent records on this phone, and names the steps that the last synchronisations couldn't
 * finish.
 */
export function useUnsentWorkCounts() {
  const needNumber = ref(0)
  /** Null until the records are counted, or if that fails. */
  const unsent = ref<number | null>(null)
  /** Names of the steps that the last synchronisations couldn't finish. */
  const missing = ref<string[]>([])

  async function getRefreshHandle() {
    try {
      ;[needNumber.value, unsent.value] = await Promise.all([countDrafts(), countUnsentRecords()])
      missing.value = (await readUnfinishedSyncSteps()).map(({ name }) => name)
      shell.storagePersistence.noteUnsentCount(await countUnsentWork())
    } catch (error) {
      unsent.value = null
      logHandledError(error, 'index')
    }
  }

  // Notes the number of drafts and unsent records when the user leaves: if the browser clears the data meanwhile, the
  // next start can tell him about the loss.
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) void getRefreshHandle()
  })

  return { needNumber, unsent, missing, getRefreshHandle }
}
