import { ref } from 'vue'
import { shell } from '@shell'
import { unsentWork } from '@/services/clearing'
import { countDrafts } from '@/services/drafts'
import { unfinishedSteps } from '@/sync/unfinished'
import { countWaiting } from '@/sync/waiting'
import { Utils } from '@/utils'

/** What waits on this phone alone: the drafts, and the records that a synchronisation sends. */
export function useWaitingWork() {
  const needNumber = ref(0)
  /** Null while it isn't known. */
  const unsent = ref<number | null>(null)
  /** What the last synchronisations could not bring. */
  const missing = ref<string[]>([])

  async function getRefreshHandle() {
    try {
      ;[needNumber.value, unsent.value] = await Promise.all([countDrafts(), countWaiting()])
      missing.value = (await unfinishedSteps()).map(({ name }) => name)
      shell.keeping.note(await unsentWork())
    } catch (error) {
      unsent.value = null
      Utils.showErrorTips(error, 'index')
    }
  }

  // A browser clears what nobody uses: whoever leaves may find an empty phone when they come back.
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) void getRefreshHandle()
  })

  return { needNumber, unsent, missing, getRefreshHandle }
}
