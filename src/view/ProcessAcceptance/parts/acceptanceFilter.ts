import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import { chosenEntries, chosenOption, countOf, listItem, slotItem } from '@/components/filterBar/items'
import { usePlaceItem } from '@/components/filterBar/projectItems'
import type { PlaceNode } from '@/services/checkProblems'
import { filterStatuses } from '@/services/processAcceptance'
import { formatDate } from '@/utils'

export interface SiteQuery {
  BuildingID?: string | null
  BuildingUnitID?: string | null
  FloorID?: string | null
  RoomID?: string | null
}

/** What a report hands over when it leads to the acceptances behind a figure. */
export interface SpecialFilter {
  ProID?: string
  ProName?: string
  SiteQueryList?: SiteQuery[]
}

/** The panel of further filters. */
export interface FurtherFilters {
  /** 1: waits for me. 2: I have applied for it. 3: copied to me. */
  type: number | null
  IsOverdue: number | null
  /** The place of the period among the presets. */
  dataSelect: number | null
}

const noFilters = (): FurtherFilters => ({ type: null, IsOverdue: null, dataSelect: null })

/** From the first second of a day to the last of another. */
const period = (from: Date, to: Date) => ({
  StarCreateTime: `${formatDate(from, 'yyyy/MM/dd')} 00:00:00`,
  EndCreateTime: `${formatDate(to, 'yyyy/MM/dd')} 23:59:59`,
})

/** The last seven days with today, the last whole month, the last twelve whole months. */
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

/** How the server is asked for the relation to the user. */
const relations: Record<number, (user: string) => object> = {
  1: (AcceptanceAccountStr) => ({ AcceptanceAccountStr }),
  2: (CreaterID) => ({ CreaterID }),
  3: () => ({ Type: 1 }),
}

const siteOf = ({ BuildingID, BuildingUnitID, FloorID, RoomID }: Partial<PlaceNode> & SiteQuery): SiteQuery => ({
  BuildingID: BuildingID ?? null,
  BuildingUnitID: BuildingUnitID ?? null,
  FloorID: FloorID ?? null,
  RoomID: RoomID ?? null,
})

/** What the bar has not chosen holds no more, whatever the page was opened with. */
const NOTHING_CHOSEN = { Status: null, SiteQueryList: null, StarCreateTime: null, EndCreateTime: null }

const withoutNull = (wish: object) => Object.fromEntries(Object.entries(wish).filter(([, value]) => value !== null))

/** The filters over the list of acceptances; they count once they are confirmed. */
export function useAcceptanceFilter(special: SpecialFilter, ProID: string) {
  const user = signedInUser()?.ID ?? ''
  const periods = creationPeriods()
  const status = reactive(listItem('状态', filterStatuses, 'text'))
  const { item: place, source: places } = usePlaceItem(ProID)
  const panel = ref(noFilters())
  const preset = { IsDeleted: false, OrderBy: 'CreateTime desc', ProID, ...special, ProName: null }
  const confirmed = shallowRef<{ dataSelect?: number | null; SiteQueryList?: SiteQuery[] | null }>({})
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

  /** The bar will show it as soon as the buildings are there: until then it holds, whatever else is chosen. */
  const presetPlace = () => !places.data && { SiteQueryList: { ...special, ...confirmed.value }.SiteQueryList ?? null }

  /** The relation and the lateness count with the next load, whatever starts it; the period waits for the bar. */
  function follow() {
    const { type, IsOverdue } = panel.value
    if (type !== tapped.value.type || IsOverdue !== tapped.value.IsOverdue) tapped.value = { ...panel.value }
  }

  function take() {
    const { dataSelect } = panel.value
    const [option, chosen] = [chosenOption(status), chosenEntries(place).at(-1)]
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
    return countOf({ type, IsOverdue, dataSelect: confirmed.value.dataSelect })
  }

  return {
    items: [status, place, slotItem('更多', 'more', { count })],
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
