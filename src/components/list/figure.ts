import { ref, watch } from 'vue'
import type { Loader } from './loader'

/**
 * Returns a function that reads a figure from a loader's data. While there are no data it returns 0, or undefined once
 * loading has failed.
 */
export function useLoadedFigure<Data>(loader: Pick<Loader<Data>, 'data' | 'failure'>) {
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
