import { computed, ref, shallowRef } from 'vue'
import { countSetFilterFields, createSlotFilter } from '@/components/filterBar/items'
import { usePlaceFilter, useContractorFilter } from '@/components/filterBar/projectItems'
import { currentProject } from '@/services/projects'
import { filterPanelValuesOf, createProblemFilter, type ProblemFilterChoices } from './problemFilter'

/** The filters above a problem list. They begin with the given choices. */
export function useProblemFilters({ ProID: asked, ...presets }: ProblemFilterChoices = {}, line?: number) {
  const current = currentProject()?.ProID ?? ''
  const ProID = String(asked ?? current)
  const panel = ref(filterPanelValuesOf(presets))
  const unit = useContractorFilter(ProID, presets.ContractorsID, line)
  const place = usePlaceFilter(ProID, undefined, line)
  const wishes = shallowRef<ProblemFilterChoices>({ ...unit.chosen(), ...place.chosen(), ...presets, ...panel.value })

  /** Applies the choices in the panel. The list calls this before it loads, since a tap in the panel loads nothing. */
  function take(chosen: ProblemFilterChoices = {}) {
    const next = { ...wishes.value, ...chosen, ...panel.value }
    if (JSON.stringify(next) !== JSON.stringify(wishes.value)) wishes.value = next
  }

  return {
    /** True if the list shows the project in which the user currently works. */
    isCurrentProject: ProID === current,
    items: [
      unit.item,
      place.item,
      createSlotFilter('更多', 'more', { count: () => countSetFilterFields(filterPanelValuesOf(wishes.value)) }),
    ],
    panel,
    filter: computed(() => createProblemFilter({ ...wishes.value, ProID })),
    take: () => take(),
    choose: (item: number) => take([unit, place][item]?.chosen()),
    /** Loads the units and places again if that has failed before. */
    open() {
      for (const { source } of [unit, place]) if (source.failure) source.retry()
    },
    reset() {
      panel.value = filterPanelValuesOf({})
      wishes.value = { ...unit.chosen(), ...place.chosen(), ...panel.value }
    },
  }
}
