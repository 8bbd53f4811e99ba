import { nextTick, watch } from 'vue'

/** Asks anew, and settles once the answer is there or hasn't come. */
export async function loadedAnew(reload: () => void, isLoading: () => boolean) {
  reload()
  await nextTick()
  if (!isLoading()) return
  await new Promise<void>((resolve) => {
    const stop = watch(
      isLoading,
      () => {
        stop()
        resolve()
      },
      { flush: 'sync' },
    )
  })
}
