import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import {
  cascaderItem, chooseOption, chosenEntries, chosenOption, listItem, slotItem,
} from '@/components/filterBar/items'
import { useLoader } from '@/components/list'
import { type Contractor, type PlaceNode, ProblemListService } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { panelOf, problemFilter, type Wishes, wishesOf } from './problemFilter'

/** The project's units, with the one that the page was opened with. */
function useUnits(ProID: string, preset: unknown) {
  const item = reactive(listItem<Contractor>('参建单位', [], 'ContractorsName'))
  const units = useLoader({ silent: true, load: () => ProblemListService.ContractorList({ PostContent: { ProID } }) })
  watch(() => units.data, (list = []) => {
    item.data = list
    const index = list.findIndex(({ ContractorsID }) => ContractorsID === preset)
    if (index >= 0) chooseOption(item, index)
  })
  return { item, source: units, wishes: (): Wishes => ({ ContractorsID: chosenOption(item)?.ContractorsID }) }
}

function usePlaces(ProID: string) {
  const item = reactive(cascaderItem<PlaceNode>('部位', [], { showConfirm: true }))
  const places = useLoader({
    silent: true, load: () => ProblemListService.BuildingGetBuildingDetailList({ PostContent: ProID }),
  })
  watch(() => places.data, (list = []) => { item.cascaderObject[1].list = list })
  function wishes(): Wishes {
    const [building, floor, room] = chosenEntries(item)
    return { BuildingID: building?.BuildingID, FloorID: floor?.FloorID, RoomID: room?.RoomID }
  }
  return { item, source: places, wishes }
}

/** The filters over the list. What the user picks takes the place of what the page was opened with. */
export function useFilterItems() {
  const { ProID: asked, ...presets } = wishesOf(useRoute().query)
  const current = currentProject()?.ProID ?? ''
  const ProID = String(asked ?? current)
  const wishes = shallowRef(presets)
  const panel = ref(panelOf(presets))
  const unit = useUnits(ProID, presets.ContractorsID)
  const place = usePlaces(ProID)
  const byItem = [unit.wishes, place.wishes, () => panel.value]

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
    reset() { wishes.value = { ...unit.wishes(), ...place.wishes() } },
  }
}
