import { type Ref, watch } from 'vue'
import type { List } from './list'

interface Scroll {
  scrollTo(x: number, y: number): void
  finishPullDown(hasSucceeded: boolean): void
}

/**
 * Scrolls to the top when `scrollResetCount` changes, and ends the pull-down sign after a refresh. It scrolls before
 * the new rows are drawn: afterwards the browser would have to lay them all out first.
 */
export function resetScrollWithList(
  list: Pick<List<object>, 'scrollResetCount' | 'state'>,
  scroll: Readonly<Ref<Scroll | null>>,
) {
  watch(
    () => list.scrollResetCount,
    () => scroll.value?.scrollTo(0, 0),
  )
  watch(
    () => list.state,
    (state) => {
      if (state !== 'refreshing' && state !== 'loading') scroll.value?.finishPullDown(state !== 'failed')
    },
  )
}
