import { computed, ref, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { showAndLogFailure } from '@/app/errorLog'
import { useList, useLoader } from '@/components/list'
import { NativeUI } from '@/native/ui'
import { runUntilDismissed } from '@/native/waiting'
import {
  type ContractSection,
  GetPageListPrimaryContractRange,
  LoadProjectPic,
  ReportPointGetList,
  ReportPointList,
  ReportPointSchedule,
  type ShownProgressReport,
} from '@/services/imageProgress'

export const NO_SECTION_TEXT = '无标段信息'

interface Options {
  /** Without a project nothing is loaded. */
  ProID?: string
  /**
   * Loads only the reports of this building, or those of all buildings if null. Undefined sends requests without a
   * building field.
   */
  building?: string | null
  /** Loads nothing until `load` is called. */
  later?: boolean
  /** Returns false while the page is hidden: the back key then doesn't close the open drawing. */
  inSight?: () => boolean
}

type Points = Awaited<ReturnType<typeof ReportPointList>>

/** The drawing of a section, with the points that are shown on it. */
function useDrawing(inSight: () => boolean) {
  const shown = shallowRef<{ address: string; points: Points } | null>(null)
  const none = { id: '', address: Promise.resolve('') }
  let drawing = none

  function addressOf(id: string) {
    if (drawing.id !== id) drawing = { id, address: LoadProjectPic(id).then((picture) => picture?.PicUrl ?? '') }
    return drawing.address
  }

  function back(event: EventRecord) {
    if (!shown.value || !inSight()) return
    event.preventDefault()
    shown.value = null
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, back)

  return {
    shown,
    async show(id: string, points: Points) {
      try {
        const address = await runUntilDismissed(() => addressOf(id))
        if (address === null) return
        if (address) shown.value = { address, points }
        else shell.toast('无施工图信息')
      } catch (error) {
        drawing = none
        showAndLogFailure(error)
      }
    },
  }
}

/** The progress of construction by contract section: its reporting points, and the reports of the chosen point. */
export function useImageProgress({ ProID, building, later, inSight = () => true }: Options) {
  /** Counts the calls of `load`: each begins again with the first section. */
  const visits = ref(later ? 0 : 1)
  const chosen = shallowRef<ContractSection>()
  const tab = ref(0)
  const ofBuilding = building === undefined ? {} : { BuildingID: building }

  const loadedSections = useLoader({
    query: () => (ProID && visits.value) || null,
    load: async (visit) => ({
      visit,
      list: await GetPageListPrimaryContractRange({
        ProID: ProID!,
        ...(building !== undefined && { BuildingIDList: building ? [building] : null }),
      }),
    }),
    silent: true,
  })
  const sections = computed(() => {
    const { data, failure } = loadedSections
    if (!ProID || failure) return []
    return data?.visit === visits.value ? data.list : undefined
  })
  const section = computed(() => chosen.value ?? sections.value?.[0])
  const sectionID = computed(() => section.value?.PrimaryContractRangeID ?? '')
  const isReady = computed(() => sections.value !== undefined)

  const points = useLoader({
    query: () => sectionID.value || null,
    load: (ContractRangeID) =>
      (building === undefined ? ReportPointList : ReportPointGetList)({ ContractRangeID, ...ofBuilding }),
    silent: true,
    logLabel: '180',
  })
  const tabs = computed(() => (points.data?.length ? ['全', ...points.data.map(({ Point }) => String(Point))] : []))
  const point = computed(() => points.data?.[tab.value - 1])
  const pointID = computed(() => point.value?.ReportPointID ?? null)
  watch(
    () => tabs.value.length,
    (count) => {
      if (tab.value >= count) tab.value = 0
    },
  )

  const reports = useList<ShownProgressReport, { ContractRangeID: string; ReportPointID: string | null }>({
    id: 'ReportPointScheduleID',
    clearOnFailure: true,
    refreshScrollsToTop: true,
    query: () =>
      isReady.value ? { ContractRangeID: sectionID.value, ReportPointID: pointID.value, ...ofBuilding } : null,
    load: async (wish, page) => (wish.ContractRangeID ? ReportPointSchedule(wish, page) : []),
  })
  const drawing = useDrawing(inSight)

  return {
    section,
    points,
    tabs,
    tab,
    reports,
    drawing: drawing.shown,
    isReady,
    /** Loads the sections again. Undefined unless loading them has failed. */
    retrySections: computed(() => (loadedSections.failure ? loadedSections.retry : undefined)),
    load() {
      chosen.value = undefined
      tab.value = 0
      visits.value++
    },
    async chooseSection() {
      if (!sections.value?.length) return shell.toast(NO_SECTION_TEXT)
      const section = await NativeUI.showList(sections.value, 'PrimaryContractRangeName')
      if (!section) return
      tab.value = 0
      if (section.PrimaryContractRangeID !== sectionID.value) chosen.value = section
      else {
        points.reload()
        reports.refresh()
      }
    },
    showPoints: () =>
      drawing.show(section.value?.ProjectPicID ?? '', point.value ? [point.value] : (points.data ?? [])),
  }
}

export type ImageProgress = ReturnType<typeof useImageProgress>
