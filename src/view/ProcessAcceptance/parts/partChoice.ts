import { computed, shallowReactive, watch } from 'vue'
import { shell } from '@shell'
import { useLoader } from '@/components/list'
import { useChosenBuilding } from '@/components/partChooser'
import { loadBuildingTabs } from '@/services/buildingTabs'
import {
  ACCEPTANCE_TYPE_BY_FLOOR,
  ACCEPTANCE_TYPE_BY_ROOM,
  fetchAcceptanceSiteStates,
  readPlacesWithAcceptanceDrafts,
  idOfFloorOrRoom,
  isPlaceFreeForAcceptance,
  type ProcessAcceptanceItem,
  AcceptanceSiteStates,
  type PlaceTile,
} from '@/services/processAcceptance'

/** The floors or rooms of a project that can be accepted for one process item, and those that the user has chosen. */
export function useAcceptancePartChoice(ProID: string, item: ProcessAcceptanceItem | null) {
  const type = Number(item?.ProcessAcceptanceType ?? ACCEPTANCE_TYPE_BY_FLOOR)
  const itemId = item?.ProcessAcceptanceItemID ?? ''
  const tabs = useLoader({ silent: true, load: () => loadBuildingTabs(ProID) })
  const states = useLoader({
    silent: true,
    clearOnFailure: true,
    load: () => fetchAcceptanceSiteStates(ProID, itemId),
  })
  const drafts = useLoader({ silent: true, load: readPlacesWithAcceptanceDrafts })
  const chosen = shallowReactive(new Map<string, { tile: PlaceTile; unit: string }>())
  const none = new AcceptanceSiteStates([])

  function statusOf({ part }: PlaceTile, unit: string): number {
    const known = states.data ?? none
    return type === ACCEPTANCE_TYPE_BY_ROOM
      ? known.ofRoom(itemId, idOfFloorOrRoom(part))
      : known.ofFloor(itemId, idOfFloorOrRoom(part), unit)
  }

  // Deselects places that turn out to have an application: the user can't deselect them himself any more.
  watch(
    () => states.data,
    () => {
      for (const [key, { tile, unit }] of chosen)
        if (!isPlaceFreeForAcceptance(statusOf(tile, unit))) chosen.delete(key)
    },
  )

  // Reloads the drafts when the user returns from the form, which may have saved one without reporting it.
  addEventListener('focus', () => drafts.reload())
  const isDrafted = (tile: PlaceTile, unit: string) => Boolean(drafts.data?.has(itemId, unit, tile.part))
  watch(
    () => drafts.data,
    () => {
      for (const [key, { tile, unit }] of chosen) if (isDrafted(tile, unit)) chosen.delete(key)
    },
  )

  return {
    ...useChosenBuilding(tabs, () => type === ACCEPTANCE_TYPE_BY_ROOM),
    byRoom: type === ACCEPTANCE_TYPE_BY_ROOM,
    /** False for items that are accepted neither by floor nor by room. */
    hasPlaces: type === ACCEPTANCE_TYPE_BY_FLOOR || type === ACCEPTANCE_TYPE_BY_ROOM,
    tabs,
    states,
    drafts,
    statusOf,
    has: ({ key }: PlaceTile) => chosen.has(key),
    parts: computed(() => [...chosen.values()].map(({ tile }) => ({ ...tile.part, ischecked: true }))),
    toggle(tile: PlaceTile, unit: string) {
      if (!isPlaceFreeForAcceptance(statusOf(tile, unit))) return
      if (chosen.delete(tile.key)) return
      if (isDrafted(tile, unit)) return shell.toast('该楼层已存在草稿，请前往草稿页面查看')
      chosen.set(tile.key, { tile, unit })
    },
    /** Call it after an application was sent, saved or deleted. */
    refresh() {
      chosen.clear()
      states.reload()
      drafts.reload()
    },
  }
}
