import { type Ref, watch } from 'vue'
import type { List } from './list'

interface Scroll {
  scrollTo(x: number, y: number): void
  finishPullDown(hasSucceeded: boolean): void
}

/**
 * A list that has begun anew is read from its top, and a refresh that has ended puts its sign away. It scrolls before its
 * new rows are drawn: afterwards the browser would have to lay them all out at once for it.
 */
export function followList(list: Pick<List<object>, 'restarts' | 'state'>, scroll: Readonly<Ref<Scroll | null>>) {
  watch(
    () => list.restarts,
    () => scroll.value?.scrollTo(0, 0),
  )
  watch(
    () => list.state,
    (state) => {
      if (state !== 'refreshing' && state !== 'loading') scroll.value?.finishPullDown(state !== 'failed')
    },
  )
}
