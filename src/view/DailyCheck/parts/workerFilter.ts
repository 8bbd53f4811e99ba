import { computed, reactive, type Ref } from 'vue'
import {
  createCascaderFilter,
  chosenCascaderEntries,
  chosenFilterOption,
  createListFilter,
} from '@/components/filterBar/items'
import { useContractorFilter } from '@/components/filterBar/projectItems'
import { useLoader } from '@/components/list'
import { type WorkerFilter, readWorkTypeSettings, workTypeTree } from '@/services/epidemicPrevention'

const TITLE = '工种'

/** The filter by trade: a plain list, or two columns if a trade has several subtypes. */
function tradeItem(types: Awaited<ReturnType<typeof readWorkTypeSettings>>) {
  const tree = workTypeTree(types)
  if (tree.every(({ children }) => children.length < 2)) {
    const item = reactive(createListFilter(TITLE, types, 'ParameterExtName'))
    return { item, chosen: () => chosenFilterOption(item) }
  }
  const item = reactive(createCascaderFilter(TITLE, tree))
  return {
    item,
    chosen() {
      const [first, second] = chosenCascaderEntries(item)
      return (second ?? first)?.obj
    },
  }
}

/** Lets the user filter the workers by company and trade. */
export function useWorkerFilter(ProjectID: string, filter: Ref<WorkerFilter>) {
  const { item: unit, source: units } = useContractorFilter(ProjectID)
  const types = useLoader({ silent: true, load: readWorkTypeSettings })
  const trade = computed(() => types.data && tradeItem(types.data))

  return {
    items: computed(() => (trade.value ? [unit, trade.value.item] : [unit])),
    /** Loads the companies and trades again if that failed. */
    open() {
      for (const source of [units, types]) if (source.failure) source.retry()
    },
    choose() {
      const SubordinateUnitsID = chosenFilterOption(unit)?.OrgID
      const WorkTypeID = trade.value?.chosen()?.ParameterExtValue
      filter.value = { ...(SubordinateUnitsID && { SubordinateUnitsID }), ...(WorkTypeID && { WorkTypeID }) }
    },
  }
}
