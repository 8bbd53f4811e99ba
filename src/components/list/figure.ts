import { ref, watch } from 'vue'
import type { Loader } from './loader'

/**
 * Returns a function that reads a figure from a loader's data. It returns 0 before the first response, and undefined if
 * loading has failed, even during a retry.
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
