import { type Ref, ref, watch } from 'vue'
import type { List } from './list'

/**
 * Runs one search at a time: copies `typed` to `searched` only when the last search has ended. Returns a function that
 * repeats the search, unless one is running.
 */
export function useSequentialSearch(
  typed: Readonly<Ref<string>>,
  searched: Ref<string>,
  list: Pick<List<object>, 'state' | 'refresh'>,
) {
  const isSearching = ref(false)

  function search() {
    if (isSearching.value || searched.value === typed.value) return
    isSearching.value = true
    searched.value = typed.value
  }

  watch(typed, search)
  watch(
    () => list.state,
    (state) => {
      if (state !== 'ready' && state !== 'failed') return
      isSearching.value = false
      search()
    },
    { flush: 'sync' },
  )
  return () => {
    if (!isSearching.value) list.refresh()
  }
}
