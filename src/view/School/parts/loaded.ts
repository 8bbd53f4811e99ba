import { nextTick } from 'vue'
import { until } from '@/components/list'

/** Calls `reload` and waits until the loading has ended, even if it fails. */
export async function loadedAnew(reload: () => void, isLoading: () => boolean) {
  reload()
  await nextTick()
  await until(() => !isLoading())
}
