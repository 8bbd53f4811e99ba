import { type Ref, ref, watch } from 'vue'
import type { List } from './list'

/**
 * What is typed while a search runs waits for its end, and then only the latest text is asked for. The list searches by
 * `searched`. Answers how the user searches once more for the same.
 */
export function useOneSearch(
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
