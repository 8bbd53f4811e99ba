import { computed, shallowReactive, watch } from 'vue'
import { shell } from '@shell'
import { useLoader } from '@/components/list'
import { useCurrentTab } from '@/components/partChooser'
import { projectTabs } from '@/services/buildingTabs'
import {
  BY_FLOOR,
  BY_ROOM,
  draftedPlaces,
  idOfPart,
  isFree,
  type ProcessAcceptanceItem,
  SiteStates,
  SynchronizeProcessAcceptanceSiteList,
  type Tile,
} from '@/services/processAcceptance'

/** The floors or rooms of a project that can be accepted for one process item, and those that the user has chosen. */
export function usePartChoice(ProID: string, item: ProcessAcceptanceItem | null) {
  const type = Number(item?.ProcessAcceptanceType ?? BY_FLOOR)
  const itemId = item?.ProcessAcceptanceItemID ?? ''
  const tabs = useLoader({ silent: true, load: () => projectTabs(ProID) })
  const states = useLoader({
    silent: true,
    forget: true,
    async load() {
      const rows = await SynchronizeProcessAcceptanceSiteList({
        ProcessAcceptanceItemID: item?.ProcessAcceptanceItemID,
        ProjectGuidList: [ProID],
        IsDeleted: false,
      })
      // All of them are about the item that was asked for.
      return new SiteStates((rows ?? []).map((row) => ({ ...row, ProcessAcceptanceItemID: itemId })))
    },
  })
  const drafts = useLoader({ silent: true, load: draftedPlaces })
  const chosen = shallowReactive(new Map<string, { tile: Tile; unit: string }>())
  const none = new SiteStates([])

  function statusOf({ part }: Tile, unit: string): number {
    const known = states.data ?? none
    return type === BY_ROOM ? known.ofRoom(itemId, idOfPart(part)) : known.ofFloor(itemId, idOfPart(part), unit)
  }

  // What a late answer shows as taken could not be taken back by a tap any more.
  watch(
    () => states.data,
    () => {
      for (const [key, { tile, unit }] of chosen) if (!isFree(statusOf(tile, unit))) chosen.delete(key)
    },
  )

  // The form keeps its draft without a word when its author goes back.
  addEventListener('focus', () => drafts.reload())
  const isDrafted = (tile: Tile, unit: string) => Boolean(drafts.data?.has(itemId, unit, tile.part))
  watch(
    () => drafts.data,
    () => {
      for (const [key, { tile, unit }] of chosen) if (isDrafted(tile, unit)) chosen.delete(key)
    },
  )

  return {
    ...useCurrentTab(tabs, () => type === BY_ROOM),
    byRoom: type === BY_ROOM,
    /** Some items are accepted neither by floor nor by room. */
    hasPlaces: type === BY_FLOOR || type === BY_ROOM,
    tabs,
    states,
    drafts,
    statusOf,
    has: ({ key }: Tile) => chosen.has(key),
    parts: computed(() => [...chosen.values()].map(({ tile }) => ({ ...tile.part, ischecked: true }))),
    toggle(tile: Tile, unit: string) {
      if (!isFree(statusOf(tile, unit))) return
      if (chosen.delete(tile.key)) return
      if (isDrafted(tile, unit)) return shell.toast('该楼层已存在草稿，请前往草稿页面查看')
      chosen.set(tile.key, { tile, unit })
    },
    /** After an application was sent, saved or deleted. */
    refresh() {
      chosen.clear()
      states.reload()
      drafts.reload()
    },
  }
}
