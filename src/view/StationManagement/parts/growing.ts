import { computed, onScopeDispose, ref, watch } from 'vue'

/** They fill any phone. */
const FIRST = 6
const STEP = 3

/**
 * The beginning of a long list, which grows with each picture on the screen until all of it is drawn: the page opens as
 * fast as a short one, and nothing is left to draw while its user scrolls.
 */
export function useGrowing<Row>(rows: () => readonly Row[]) {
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
