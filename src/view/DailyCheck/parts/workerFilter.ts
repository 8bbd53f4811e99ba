import { computed, reactive, type Ref } from 'vue'
import { cascaderItem, chosenEntries, chosenOption, listItem } from '@/components/filterBar/items'
import { useUnitItem } from '@/components/filterBar/projectItems'
import { useLoader } from '@/components/list'
import { type WorkerFilter, workTypes, workTypeTree } from '@/services/epidemicPrevention'

const TITLE = '工种'

/** By trade: as a plain list, unless a trade is divided. */
function tradeItem(types: Awaited<ReturnType<typeof workTypes>>) {
  const tree = workTypeTree(types)
  if (tree.every(({ children }) => children.length < 2)) {
    const item = reactive(listItem(TITLE, types, 'ParameterExtName'))
    return { item, chosen: () => chosenOption(item) }
  }
  const item = reactive(cascaderItem(TITLE, tree))
  return {
    item,
    chosen() {
      const [first, second] = chosenEntries(item)
      return (second ?? first)?.obj
    },
  }
}

/** Lets the user choose whose workers are shown, and of which trade. */
export function useWorkerFilter(ProjectID: string, filter: Ref<WorkerFilter>) {
  const { item: unit, source: units } = useUnitItem(ProjectID)
  const types = useLoader({ silent: true, load: workTypes })
  const trade = computed(() => types.data && tradeItem(types.data))

  return {
    items: computed(() => (trade.value ? [unit, trade.value.item] : [unit])),
    /** What could not be loaded gets another try. */
    open() {
      for (const source of [units, types]) if (source.failure) source.retry()
    },
    choose() {
      const SubordinateUnitsID = chosenOption(unit)?.OrgID
      const WorkTypeID = trade.value?.chosen()?.ParameterExtValue
      filter.value = { ...(SubordinateUnitsID && { SubordinateUnitsID }), ...(WorkTypeID && { WorkTypeID }) }
    },
  }
}
