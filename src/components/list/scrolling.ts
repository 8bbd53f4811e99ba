import { type Ref, watch } from 'vue'
import type { List } from './list'

interface Scroll {
  scrollTo(x: number, y: number): void
  finishPullDown(hasSucceeded: boolean): void
}

/** A list that has begun anew is read from its top, and a refresh that has ended puts its sign away. */
export function followList(list: Pick<List<object>, 'restarts' | 'state'>, scroll: Readonly<Ref<Scroll | null>>) {
  watch(
    () => list.restarts,
    () => scroll.value?.scrollTo(0, 0),
    { flush: 'post' },
  )
  watch(
    () => list.state,
    (state) => {
      if (state !== 'refreshing' && state !== 'loading') scroll.value?.finishPullDown(state !== 'failed')
    },
  )
}
