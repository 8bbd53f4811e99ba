import { nextTick } from 'vue'
import { waitUntilTrue } from '@/components/list'

/** Calls `reload` and waits until the loading has ended, even if it fails. */
export async function reloadAndWaitUntilLoaded(reload: () => void, isLoading: () => boolean) {
  reload()
  await nextTick()
  await waitUntilTrue(() => !isLoading())
}
