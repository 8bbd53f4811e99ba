import { inject, type InjectionKey, onScopeDispose, provide, type Ref, ref, watchEffect } from 'vue'

const FILTERED: InjectionKey<Ref<boolean>> = Symbol('filtered')

/** For the frame of a list: whether a filter over its rows is set. */
export function provideFiltered(): Readonly<Ref<boolean>> {
  const isFiltered = ref(false)
  provide(FILTERED, isFiltered)
  return isFiltered
}

/** For the filters: the list that they stand over says so when it has nothing to show. */
export function tellFiltered(isSet: () => boolean) {
  const isFiltered = inject(FILTERED, null)
  if (!isFiltered) return
  watchEffect(() => {
    isFiltered.value = isSet()
  })
  onScopeDispose(() => {
    isFiltered.value = false
  })
}
