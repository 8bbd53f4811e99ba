import { ref } from 'vue'
import { type Loader, useLoader } from '@/components/list'
import { type BuildingTab, loadRoomsOfTab } from '@/services/buildingTabs'

/**
 * The chosen building, by the index of its tab. Its rooms are loaded only if the user chooses by room, since a project
 * may have thousands.
 */
export function useChosenBuilding(tabs: Loader<BuildingTab[]>, byRoom: () => boolean) {
  const current = ref(0)
  const loaded = useLoader({
    silent: true,
    query: () => {
      const tab = tabs.data?.[current.value]
      return tab ? { tab, isByRoom: byRoom() } : null
    },
    load: async ({ tab, isByRoom }) => (isByRoom ? loadRoomsOfTab(tab) : tab),
  })
  return { current, tab: () => loaded.data }
}
