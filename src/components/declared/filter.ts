import { computed, reactive, ref, shallowRef } from 'vue'
import { declarationPeriods } from './periods'
import {
  chooseFilterOption,
  chosenFilterOption,
  countSetFilterFields,
  type ListFilterItem,
  createSlotFilter,
} from '@/components/filterBar/items'
import { withActionBeforeRefresh, type List } from '@/components/list'

interface Tapped {
  /** The choice in the button group above the periods. */
  type: string | number | null
  period: string | null
}

const nothing = (): Tapped => ({ type: null, period: null })

/**
 * The filters of a list: a choice in the filter bar, a panel with a button group and the periods, and a search text.
 * With `searchesAll` a search clears the other filters.
 */
export function useListPanelFilter<Option extends object>(first: ListFilterItem<Option>, { searchesAll = false } = {}) {
  const bar = reactive(first) as ListFilterItem<Option>
  const panel = ref(nothing())
  /** The text in the search box; `searched` is the text that the list was last searched for. */
  const typed = ref('')
  const searched = ref('')
  const periods = declarationPeriods()
  const current = () => ({ ...panel.value, option: chosenFilterOption(bar), text: typed.value })
  const taken = shallowRef(current())

  function take() {
    const next = current()
    searched.value = next.text
    if (JSON.stringify(next) !== JSON.stringify(taken.value)) taken.value = next
  }

  function clear() {
    panel.value = nothing()
    chooseFilterOption(bar, null)
    take()
  }
  const KeyWord = computed({
    get: () => searched.value,
    set(text) {
      typed.value = text
      if (searchesAll) clear()
      else take()
    },
  })

  const count = () => countSetFilterFields({ type: taken.value.type, period: taken.value.period })

  return {
    bar,
    items: [bar, createSlotFilter('筛选', 'more', { count })],
    panel,
    typed,
    KeyWord,
    clear,
    periods: Object.keys(periods),
    choice: computed(() => {
      const { type, period, option, text } = taken.value
      const { DeclarationTimeStart: from, DeclarationTimeEnd: to } = (period && periods[period]) || {}
      return { type, option, from, to, text }
    }),
    following: <Row>(list: List<Row>) => withActionBeforeRefresh(list, take),
  }
}
