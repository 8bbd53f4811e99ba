import { computed, onScopeDispose, ref, watch } from 'vue'

/** Number of rows drawn at first: enough to fill the screen. */
const FIRST = 6
const STEP = 3

/**
 * Returns the first rows of a long list, and a few more with each frame until all are drawn, so that the page opens
 * fast.
 */
export function useGradualRows<Row>(rows: () => readonly Row[]) {
  const count = ref(FIRST)
  let frame = 0
  watch(
    [() => rows().length, count],
    ([length]) => {
      cancelAnimationFrame(frame)
      if (count.value < length)
        frame = requestAnimationFrame(() => {
          count.value += STEP
        })
    },
    { immediate: true, flush: 'post' },
  )
  onScopeDispose(() => cancelAnimationFrame(frame))
  return computed(() => rows().slice(0, count.value))
}
