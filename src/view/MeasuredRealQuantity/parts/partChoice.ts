import { ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isOffline } from '@/app/online'
import { waitUntilTrue, useLoader } from '@/components/list'
import { useRowTap } from '@/components/opening'
import { useChosenBuilding } from '@/components/partChooser'
import { NativeUtil } from '@/native'
import { runUntilDismissed } from '@/native/waiting'
import { type BuildingTab, type FloorOrRoom, loadBuildingTabs } from '@/services/buildingTabs'
import {
  toChosenMeasurePlace,
  findMeasureDraft,
  isMeasuredByRoom,
  readIdsOfItemsMeasuredOnPlan,
  MeasuredPlaces,
  type MeasureItem,
  ownMeasuringParty,
  readMeasureDrafts,
  type MeasureSelection,
} from '@/services/measuredQuantity'
import { readMeasureItems } from '@/services/measuredQuantity/localRates'
import { MeasureStatisticsService } from '@/services/measuredQuantity/statistics'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'

const { REFRESH_LIST } = EventUtil.ENUMS
const OWN = { path: 'selectQuantityParts' }
/** In ms. A tap waits at most this long for the records, so that users can measure even on a weak network. */
const PATIENCE = 4000

/** The floors or rooms of a project, and which parties have measured them. */
export function useMeasuredPartChoice(ProID: string) {
  const item = ref<MeasureItem>()
  /** True if the next floor or room that the user taps opens on its plan. */
  const isOnPlan = ref(false)
  const tabs = useLoader({
    silent: true,
    waiting: '',
    load: async (): Promise<BuildingTab[]> => (ProID ? loadBuildingTabs(ProID) : []),
  })
  const items = useLoader({ silent: true, load: readMeasureItems })
  const onPlans = useLoader({ silent: true, load: readIdsOfItemsMeasuredOnPlan })
  const heads = useLoader({
    silent: true,
    clearOnFailure: true,
    query: () => (ProID && item.value ? { ProID, MeasureItemID: item.value.MeasureItemID } : null),
    // Sends no request without a network: the request layer would show its error even over another page.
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
  useEvent(REFRESH_LIST, () => {
    heads.reload()
    if (!isOffline()) NativeUtil.triggerIn('measuredRealQuantityIndex', REFRESH_LIST)
  })

  const partsOf = (tab: BuildingTab) =>
    new MeasuredPlaces(heads.data ?? [], tab, Boolean(item.value && isMeasuredByRoom(item.value)))

  /**
   * Waits for the records, at most `PATIENCE`: without them the user might begin a second record for the same place.
   */
  const recordsKnown = () => Promise.race([waitUntilTrue(() => !heads.loading), pause(PATIENCE)]).then(() => true)

  function hand(selection: MeasureSelection) {
    NativeUtil.session('selectQuantity', JSON.stringify(selection))
  }

  const byRoom = () => Boolean(item.value && isMeasuredByRoom(item.value))

  return {
    ...useChosenBuilding(tabs, byRoom),
    tabs,
    items,
    heads,
    item,
    isOnPlan,
    hasPlan: () => Boolean(item.value && onPlans.data?.has(item.value.MeasureItemID)),
    byRoom,
    partsOf,
    /**
     * Reloads the records even if the user chooses the same item again, to show what other users have measured since.
     */
    choose(chosen: MeasureItem) {
      item.value = chosen
      heads.reload()
    },

    /**
     * Opens the plan of a floor or room if `isOnPlan` is set. Otherwise opens the form: with the draft, with the record
     * of the user's party, or empty. A measurement that waits to be sent can't be opened.
     */
    open: useRowTap(async ({ part, tab }: { part: FloorOrRoom; tab: BuildingTab }) => {
      if (!item.value) return
      const selection = { selectRoomArr: toChosenMeasurePlace(part, tab), selectMeasureItem: item.value }
      if (isOnPlan.value) {
        isOnPlan.value = false
        hand(selection)
        return NativeUtil.openPage('photoRealQuantity', OWN)
      }
      if (heads.loading && !(await runUntilDismissed(recordsKnown))) return
      // Reads the drafts at each tap, since a synchronisation may have sent some meanwhile.
      const draft = findMeasureDraft(
        await readMeasureDrafts(),
        selection.selectRoomArr,
        selection.selectMeasureItem.MeasureItemID,
      )
      if (draft?.missionStatus) return shell.toast('已存在待上传数据,请先处理')
      const party = ownMeasuringParty()
      // Offline the form opens without the record: it can't be loaded, but the user can still measure.
      const record = draft || !party || isOffline() ? undefined : partsOf(tab).recordOf(part, party)
      const ids = {
        ...(draft && { saveLocalTime: draft.saveLocalTime }),
        ...(record && { MeasureID: record.MeasureID }),
      }
      hand({ ...selection, ...ids })
      return NativeUtil.openPage('realQuantity', { ...ids, ...OWN, call: REFRESH_LIST })
    }),
  }
}
