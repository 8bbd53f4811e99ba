import { computed, reactive, ref, shallowRef } from 'vue'
import { declarationPeriods } from './periods'
import { chooseOption, chosenOption, countOf, type ListItem, slotItem } from '@/components/filterBar/items'
import { following, type List } from '@/components/list'

interface Tapped {
  /** Of the group of buttons that stands above the periods. */
  type: string | number | null
  period: string | null
}

const nothing = (): Tapped => ({ type: null, period: null })

/**
 * What the user wants to see of a list: a choice from the bar, a panel with one group of buttons over the periods, and
 * words. With `searchesAll` a search looks at everything, whatever was chosen before.
 */
export function usePanelFilter<Option extends object>(first: ListItem<Option>, { searchesAll = false } = {}) {
  const bar = reactive(first) as ListItem<Option>
  const panel = ref(nothing())
  /** In the search box. */
  const typed = ref('')
  const searched = ref('')
  const periods = declarationPeriods()
  const current = () => ({ ...panel.value, option: chosenOption(bar), text: typed.value })
  const taken = shallowRef(current())

  function take() {
    const next = current()
    searched.value = next.text
    if (JSON.stringify(next) !== JSON.stringify(taken.value)) taken.value = next
  }

  function clear() {
    panel.value = nothing()
    chooseOption(bar, null)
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

  const count = () => countOf({ type: taken.value.type, period: taken.value.period })

  return {
    bar,
    items: [bar, slotItem('筛选', 'more', { count })],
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
    following: <Row>(list: List<Row>) => following(list, take),
  }
}
