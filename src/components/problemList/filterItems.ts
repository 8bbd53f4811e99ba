import { computed, ref, shallowRef } from 'vue'
import { countOf, slotItem } from '@/components/filterBar/items'
import { usePlaceItem, useUnitItem } from '@/components/filterBar/projectItems'
import { currentProject } from '@/services/projects'
import { panelOf, problemFilter, type Wishes } from './problemFilter'

/** The filters above a problem list. Choices of the user replace those with which the page was opened. */
export function useFilterItems({ ProID: asked, ...presets }: Wishes = {}, line?: number) {
  const current = currentProject()?.ProID ?? ''
  const ProID = String(asked ?? current)
  const panel = ref(panelOf(presets))
  const unit = useUnitItem(ProID, presets.ContractorsID, line)
  const place = usePlaceItem(ProID, undefined, line)
  const wishes = shallowRef<Wishes>({ ...unit.chosen(), ...place.chosen(), ...presets, ...panel.value })

  /** Applies the choices in the panel. The list calls this before it loads, since a tap in the panel loads nothing. */
  function take(chosen: Wishes = {}) {
    const next = { ...wishes.value, ...chosen, ...panel.value }
    if (JSON.stringify(next) !== JSON.stringify(wishes.value)) wishes.value = next
  }

  return {
    /** False if the list shows another project than the one in which the user works. */
    isCurrentProject: ProID === current,
    items: [unit.item, place.item, slotItem('更多', 'more', { count: () => countOf(panelOf(wishes.value)) })],
    panel,
    filter: computed(() => problemFilter({ ...wishes.value, ProID })),
    take: () => take(),
    choose: (item: number) => take([unit, place][item]?.chosen()),
    /** Loads the units and places again if that has failed before. */
    open() {
      for (const { source } of [unit, place]) if (source.failure) source.retry()
    },
    reset() {
      panel.value = panelOf({})
      wishes.value = { ...unit.chosen(), ...place.chosen(), ...panel.value }
    },
  }
}
