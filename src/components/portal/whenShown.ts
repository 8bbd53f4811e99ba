import { nextTick, watch } from 'vue'

/** Runs whenever a tab comes into sight, once it has been drawn. */
export function whenShown(isVisible: () => boolean, show: () => unknown) {
  watch(
    isVisible,
    async () => {
      await nextTick()
      if (isVisible()) await show()
    },
    { immediate: true },
  )
}

/** For choices in quick succession: each task asks at its end whether it is still the newest. */
export function newestTask() {
  let newest = 0
  return () => {
    const turn = ++newest
    return () => turn === newest
  }
}
