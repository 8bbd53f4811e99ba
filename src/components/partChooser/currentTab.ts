import { ref } from 'vue'
import { type Loader, useLoader } from '@/components/list'
import { type BuildingTab, withRooms } from '@/services/buildingTabs'

/** The building that is chosen, with its rooms where the user chooses from these: a project has thousands. */
export function useCurrentTab(tabs: Loader<BuildingTab[]>, byRoom: () => boolean) {
  const current = ref(0)
  const loaded = useLoader({
    silent: true,
    query: () => {
      const tab = tabs.data?.[current.value]
      return tab ? { tab, isByRoom: byRoom() } : null
    },
    load: async ({ tab, isByRoom }) => (isByRoom ? withRooms(tab) : tab),
  })
  return { current, tab: () => loaded.data }
}
