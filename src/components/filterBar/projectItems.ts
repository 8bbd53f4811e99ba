import { reactive, watch } from 'vue'
import { useLoader } from '@/components/list'
import { type Contractor, OTHER_FIRM_TEXT, type PlaceNode, ProblemListService } from '@/services/checkProblems'
import { NO_ID } from '@/utils/noId'
import {
  createCascaderFilter,
  chooseFilterOption,
  chosenCascaderEntries,
  chosenFilterOption,
  createListFilter,
} from './items'

/** A filter for the firms that work on the project. The firm with the id `preset` is chosen at first. */
export function useContractorFilter(ProID: string, preset?: unknown, logLabel?: number) {
  const units = useLoader({
    silent: true,
    logLabel,
    load: () => ProblemListService.ContractorList({ PostContent: { ProID } }),
  })
  const item = reactive(createListFilter<Contractor>('参建单位', [], 'ContractorsName', { source: units }))
  watch(
    () => units.data,
    (list) => {
      item.data = [
        ...(list ?? []),
        ...(preset === NO_ID ? [{ ContractorsID: NO_ID, ContractorsName: OTHER_FIRM_TEXT }] : []),
      ]
      // Some firms have no id: without this check an empty `preset` could choose one of them.
      const index = preset ? item.data.findIndex(({ ContractorsID }) => ContractorsID === preset) : -1
      if (index >= 0) chooseFilterOption(item, index)
    },
  )
  return { item, source: units, chosen: () => ({ ContractorsID: chosenFilterOption(item)?.ContractorsID }) }
}

/** A filter for the project's buildings, floors and rooms. */
export function usePlaceFilter(ProID: string, title = '部位', logLabel?: number) {
  const places = useLoader({
    silent: true,
    logLabel,
    load: () => ProblemListService.BuildingGetBuildingDetailList({ PostContent: ProID }),
  })
  const item = reactive(createCascaderFilter<PlaceNode>(title, [], { showConfirm: true, source: places }))
  watch(
    () => places.data,
    (list) => {
      item.cascaderObject[1].list = list ?? []
    },
  )
  function chosen() {
    const [building, floor, room] = chosenCascaderEntries(item)
    return { BuildingID: building?.BuildingID, FloorID: floor?.FloorID, RoomID: room?.RoomID }
  }
  return { item, source: places, chosen }
}
