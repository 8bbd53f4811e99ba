import { nextTick } from 'vue'
import { until } from '@/components/list'

/** Asks anew, and settles once the answer is there or hasn't come. */
export async function loadedAnew(reload: () => void, isLoading: () => boolean) {
  reload()
  await nextTick()
  await until(() => !isLoading())
}
