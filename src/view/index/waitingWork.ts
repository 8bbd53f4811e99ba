import { ref } from 'vue'
import { countDrafts } from '@/services/drafts'
import { countWaiting } from '@/sync/waiting'
import { Utils } from '@/utils'

/** What waits on this phone alone: the drafts, and the records that a synchronisation sends. */
export function useWaitingWork() {
  const needNumber = ref(0)
  /** Null while it isn't known. */
  const unsent = ref<number | null>(null)

  async function getRefreshHandle() {
    try {
      [needNumber.value, unsent.value] = await Promise.all([countDrafts(), countWaiting()])
    } catch (error) {
      unsent.value = null
      Utils.showErrorTips(error, 'index')
    }
  }

  return { needNumber, unsent, getRefreshHandle }
}
