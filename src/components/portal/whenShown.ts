import { nextTick, watch } from 'vue'

/** Calls `show` whenever the tab becomes visible, after it has been rendered. */
export function runWhenVisible(isVisible: () => boolean, show: () => unknown) {
  watch(
    isVisible,
    async () => {
      await nextTick()
      if (isVisible()) await show()
    },
    { immediate: true },
  )
}

/** Lets a task find out at its end whether a newer one has begun, so that it can drop its outdated result. */
export function createNewestTaskCheck() {
  let newest = 0
  return () => {
    const turn = ++newest
    return () => turn === newest
  }
}
