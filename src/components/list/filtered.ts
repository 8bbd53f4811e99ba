import { inject, type InjectionKey, onScopeDispose, provide, type Ref, ref, watchEffect } from 'vue'

const FILTERED: InjectionKey<Ref<boolean>> = Symbol('filtered')

/** For a list's frame: tells whether a filter bar inside the frame has filters set. */
export function provideFilterState(): Readonly<Ref<boolean>> {
  const isFiltered = ref(false)
  provide(FILTERED, isFiltered)
  return isFiltered
}

/** For filter bars: tells the list's frame whether a filter is set. An empty list then says that no record matches. */
export function reportFilterState(isSet: () => boolean) {
  const isFiltered = inject(FILTERED, null)
  if (!isFiltered) return
  watchEffect(() => {
    isFiltered.value = isSet()
  })
  onScopeDispose(() => {
    isFiltered.value = false
  })
}
