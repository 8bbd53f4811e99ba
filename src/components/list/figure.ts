import { ref, watch } from 'vue'
import type { Loader } from './loader'

/**
 * Reads figures out of what a loader brings. Before the first answer they stand at 0; a figure that didn't come is no
 * result, also while it is asked for again: undefined then.
 */
export function useFigure<Data>(loader: Pick<Loader<Data>, 'data' | 'failure'>) {
  const hasFailed = ref(false)
  watch(
    () => loader.failure,
    (failure) => {
      hasFailed.value ||= failure !== ''
    },
    { immediate: true, flush: 'sync' },
  )
  return <Value>(read: (data: Data) => Value): Value | 0 | undefined => {
    if (loader.data !== undefined) return read(loader.data)
    return hasFailed.value ? undefined : 0
  }
}
