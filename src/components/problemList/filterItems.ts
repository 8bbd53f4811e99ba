import { computed, ref, shallowRef } from 'vue'
import { slotItem } from '@/components/filterBar/items'
import { usePlaceItem, useUnitItem } from '@/components/filterBar/projectItems'
import { currentProject } from '@/services/projects'
import { panelOf, problemFilter, type Wishes } from './problemFilter'

/** The filters over the list. What the user picks takes the place of what the page was opened with. */
export function useFilterItems({ ProID: asked, ...presets }: Wishes = {}) {
  const current = currentProject()?.ProID ?? ''
  const ProID = String(asked ?? current)
  const wishes = shallowRef(presets)
  const panel = ref(panelOf(presets))
  const unit = useUnitItem(ProID, presets.ContractorsID)
  const place = usePlaceItem(ProID)
  const byItem: (() => Wishes)[] = [unit.chosen, place.chosen, () => panel.value]

  return {
    /** The list may show another project than the one in which the user works. */
    isCurrentProject: ProID === current,
    items: [unit.item, place.item, slotItem('更多', 'more')],
    panel,
    /** Changes only with what the user confirms. */
    filter: computed(() => problemFilter({ ...wishes.value, ProID })),
    take(item: number) { wishes.value = { ...wishes.value, ...byItem[item]!() } },
    /** Choices that were not confirmed are forgotten, and what could not be loaded gets another try. */
    open() {
      panel.value = panelOf(wishes.value)
      for (const { source } of [unit, place]) if (source.failure) source.retry()
    },
    reset() { wishes.value = { ...unit.chosen(), ...place.chosen() } },
  }
}
