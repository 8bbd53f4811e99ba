import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import {
  chosenCascaderEntries,
  chosenFilterOption,
  countSetFilterFields,
  createListFilter,
  createSlotFilter,
} from '@/components/filterBar/items'
import { usePlaceFilter } from '@/components/filterBar/projectItems'
import type { PlaceNode } from '@/services/checkProblems'
import { acceptanceStatusOptions } from '@/services/processAcceptance'
import { formatDate } from '@/utils'

export interface AcceptancePlaceQuery {
  BuildingID?: string | null
  BuildingUnitID?: string | null
  FloorID?: string | null
  RoomID?: string | null
}

/** The filter with which a report opens the list, to show the acceptances behind one of its figures. */
export interface AcceptanceReportFilter {
  ProID?: string
  ProName?: string
  SiteQueryList?: AcceptancePlaceQuery[]
}

/** Values of the panel "更多" in the filter bar. */
export interface FurtherAcceptanceFilters {
  /** 1: the user is the acceptor. 2: he has applied for the acceptance. 3: he gets a copy. */
  type: number | null
  IsOverdue: number | null
  /** Index of the chosen creation period. */
  dataSelect: number | null
}

const noFilters = (): FurtherAcceptanceFilters => ({ type: null, IsOverdue: null, dataSelect: null })

/** Request fields for a period, from the first second of one day to the last second of another. */
const period = (from: Date, to: Date) => ({
  StarCreateTime: `${formatDate(from, 'yyyy/MM/dd')} 00:00:00`,
  EndCreateTime: `${formatDate(to, 'yyyy/MM/dd')} 23:59:59`,
})

/** Today with the seven days before, the last whole month, and the last twelve whole months. */
function creationPeriods() {
  const today = new Date()
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()]
  const monthEnd = new Date(year, month, 0)
  return [
    period(new Date(year, month, day - 7), today),
    period(new Date(year, month - 1, 1), monthEnd),
    period(new Date(year, month - 12, 1), monthEnd),
  ]
}

/** Request fields for each value of `FurtherAcceptanceFilters.type`. */
const relations: Record<number, (user: string) => object> = {
  1: (AcceptanceAccountStr) => ({ AcceptanceAccountStr }),
  2: (CreaterID) => ({ CreaterID }),
  3: () => ({ Type: 1 }),
}

const siteOf = ({
  BuildingID,
  BuildingUnitID,
  FloorID,
  RoomID,
}: Partial<PlaceNode> & AcceptancePlaceQuery): AcceptancePlaceQuery => ({
  BuildingID: BuildingID ?? null,
  BuildingUnitID: BuildingUnitID ?? null,
  FloorID: FloorID ?? null,
  RoomID: RoomID ?? null,
})

/** Replaces the status, place and period given by a report once the user confirms or resets the filter bar. */
const NOTHING_CHOSEN = { Status: null, SiteQueryList: null, StarCreateTime: null, EndCreateTime: null }

const withoutNull = (wish: object) => Object.fromEntries(Object.entries(wish).filter(([, value]) => value !== null))

/** The filters above the list of acceptances. `filter` is the request for the list. */
export function useAcceptanceFilter(special: AcceptanceReportFilter, ProID: string) {
  const user = signedInUser()?.ID ?? ''
  const periods = creationPeriods()
  const status = reactive(createListFilter('状态', acceptanceStatusOptions, 'text'))
  const { item: place, source: places } = usePlaceFilter(ProID)
  const panel = ref(noFilters())
  const preset = { IsDeleted: false, OrderBy: 'CreateTime desc', ProID, ...special, ProName: null }
  const confirmed = shallowRef<{ dataSelect?: number | null; SiteQueryList?: AcceptancePlaceQuery[] | null }>({})
  const tapped = shallowRef(noFilters())

  watch(
    () => places.data,
    (buildings = []) => {
      const index = buildings.findIndex(({ BuildingID }) => BuildingID === special.SiteQueryList?.[0]?.BuildingID)
      const building = buildings[index]
      if (!building) return
      place.cascaderObject[1].selectedIndex = index
      place.cascaderObject[2].list = building.children
      place.title = building.title
    },
  )

  /**
   * The building given by a report. It stays in the filter while the buildings load, since the filter bar has no chosen
   * building yet.
   */
  const presetPlace = () => !places.data && { SiteQueryList: { ...special, ...confirmed.value }.SiteQueryList ?? null }

  /**
   * Call it before each load: applies `type` and `IsOverdue`. The period applies only when the filter bar is confirmed.
   */
  function follow() {
    const { type, IsOverdue } = panel.value
    if (type !== tapped.value.type || IsOverdue !== tapped.value.IsOverdue) tapped.value = { ...panel.value }
  }

  function take() {
    const { dataSelect } = panel.value
    const [option, chosen] = [chosenFilterOption(status), chosenCascaderEntries(place).at(-1)]
    confirmed.value = {
      ...NOTHING_CHOSEN,
      ...(option && { Status: option.Status }),
      ...(chosen ? { SiteQueryList: [siteOf(chosen)] } : presetPlace()),
      dataSelect,
      ...(dataSelect !== null && periods[dataSelect]),
    }
    follow()
  }

  const count = () => {
    const { type, IsOverdue } = tapped.value
    return countSetFilterFields({ type, IsOverdue, dataSelect: confirmed.value.dataSelect })
  }

  return {
    items: [status, place, createSlotFilter('更多', 'more', { count })],
    panel,
    filter: computed(() => {
      const { type, IsOverdue } = tapped.value
      return withoutNull({ ...preset, ...confirmed.value, IsOverdue, ...(type && relations[type]!(user)) })
    }),
    follow,
    take,
    open() {
      if (places.failure) places.retry()
    },
    reset() {
      panel.value = noFilters()
      confirmed.value = { ...NOTHING_CHOSEN, dataSelect: null }
      follow()
    },
  }
}
