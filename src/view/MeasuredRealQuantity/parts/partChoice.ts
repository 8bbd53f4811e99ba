import { ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isOffline } from '@/app/online'
import { until, useLoader } from '@/components/list'
import { useOpening } from '@/components/opening'
import { useCurrentTab } from '@/components/partChooser'
import { NativeUtil } from '@/native'
import { whileWanted } from '@/native/waiting'
import { type BuildingTab, type Part, projectTabs } from '@/services/buildingTabs'
import {
  chosenPart,
  draftOf,
  isByRoom,
  itemsOnPlans,
  MeasuredParts,
  type MeasureItem,
  ownParty,
  readDrafts,
  type Selection,
} from '@/services/measuredQuantity'
import { localItems } from '@/services/measuredQuantity/localRates'
import { MeasureStatisticsService } from '@/services/measuredQuantity/statistics'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'

const OWN = { path: 'selectQuantityParts' }
/** In ms. On a line that is too weak for the records, people measure all the same. */
const PATIENCE = 4000

/** The floors or rooms of a project that can be measured, and who has done so. */
export function usePartChoice(ProID: string) {
  const item = ref<MeasureItem>()
  /** The next part that is tapped opens on its plan. */
  const isOnPlan = ref(false)
  const tabs = useLoader({
    silent: true,
    waiting: '',
    load: async (): Promise<BuildingTab[]> => (ProID ? projectTabs(ProID) : []),
  })
  const items = useLoader({ silent: true, load: localItems })
  const onPlans = useLoader({ silent: true, load: itemsOnPlans })
  const heads = useLoader({
    silent: true,
    forget: true,
    query: () => (ProID && item.value ? { ProID, MeasureItemID: item.value.MeasureItemID } : null),
    // Without a network the request layer would complain over whatever page is in front.
    load: (wish) =>
      isOffline() ? Promise.reject(new UserError('当前无可用网络')) : MeasureStatisticsService.MeasureList(wish),
  })

  watch(
    () => items.data,
    (all) => {
      if (!all) return
      item.value = all[0]
      if (!all.length && ProID) shell.toast('你有权限的项目没有实测实量项')
    },
    { immediate: true },
  )
  watch(item, () => {
    isOnPlan.value = false
  })
  useEvent(EventUtil.ENUMS.REFRESH_LIST, () => heads.reload())

  const partsOf = (tab: BuildingTab) =>
    new MeasuredParts(heads.data ?? [], tab, Boolean(item.value && isByRoom(item.value)))

  /** A tap may come before them, and would begin a second record of what the user has measured already. */
  const recordsKnown = () => Promise.race([until(() => !heads.loading), pause(PATIENCE)]).then(() => true)

  function hand(selection: Selection) {
    NativeUtil.session('selectQuantity', JSON.stringify(selection))
  }

  const byRoom = () => Boolean(item.value && isByRoom(item.value))

  return {
    ...useCurrentTab(tabs, byRoom),
    tabs,
    items,
    item,
    isOnPlan,
    hasPlan: () => Boolean(item.value && onPlans.data?.has(item.value.MeasureItemID)),
    byRoom,
    partsOf,
    /** The same item once more brings what others have measured meanwhile. */
    choose(chosen: MeasureItem) {
      item.value = chosen
      heads.reload()
    },

    /** Opens the form on what there is of the part: a draft, the user's record, or nothing yet. */
    open: useOpening(async ({ part, tab }: { part: Part; tab: BuildingTab }) => {
      if (!item.value) return
      const selection = { selectRoomArr: chosenPart(part, tab), selectMeasureItem: item.value }
      if (isOnPlan.value) {
        isOnPlan.value = false
        hand(selection)
        return NativeUtil.openPage('photoRealQuantity', OWN)
      }
      if (heads.loading && !(await whileWanted(recordsKnown))) return
      // A synchronisation may have sent one meanwhile.
      const draft = draftOf(await readDrafts(), selection.selectRoomArr, selection.selectMeasureItem.MeasureItemID)
      if (draft?.missionStatus) return shell.toast('已存在待上传数据,请先处理')
      const party = ownParty()
      // Whoever has gone down to the basement meanwhile can't have his record, but he can measure.
      const record = draft || !party || isOffline() ? undefined : partsOf(tab).recordOf(part, party)
      const known = {
        ...(draft && { saveLocalTime: draft.saveLocalTime }),
        ...(record && { MeasureID: record.MeasureID }),
      }
      hand({ ...selection, ...known })
      return NativeUtil.openPage('realQuantity', { ...known, ...OWN, call: EventUtil.ENUMS.REFRESH_LIST })
    }),
  }
}
