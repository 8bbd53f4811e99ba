import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { signedInUser } from '@/app/permissions'
import {
  chosenCascaderEntries,
  chosenFilterOption,
  clearCascaderEntries,
  chooseFilterOption,
  countSetFilterFields,
  createListFilter,
  createSlotFilter,
} from '@/components/filterBar/items'
import { usePlaceFilter } from '@/components/filterBar/projectItems'
import { useLoader } from '@/components/list'
import { NativeUtil } from '@/native'
import type { DateRange } from '@/native/dateRanges'
import { type MeasureItem, MeasureListService, type MeasureModel } from '@/services/measuredQuantity'
import { formatDate } from '@/utils'

export interface MeasureFilterPanel {
  /** Shows only records that the user has created. */
  mine: boolean | null
  /** Index of the chosen period in `periods`. */
  dataSelect: number | null
}

const nothing = (): MeasureFilterPanel => ({ mine: null, dataSelect: null })

const periodOf = ({ startDate, endDate }: DateRange) => ({
  CreateStarTime: formatDate(startDate, 'yyyy/MM/dd hh:mm:ss'),
  CreateEndTime: formatDate(endDate, 'yyyy/MM/dd hh:mm:ss'),
})

type Place = Pick<MeasureModel, 'BuildingID' | 'BuildingUnitID' | 'FloorID' | 'RoomID'>

/** Leaves out fields without a value. */
const present = (wish: object) =>
  Object.fromEntries(Object.entries(wish).filter(([, value]) => value !== null && value !== undefined && value !== ''))

export function useMeasureRecordFilter(ProID: string) {
  const periods = [NativeUtil.getWeekTime(), NativeUtil.getMonTime(1), NativeUtil.getMonTime(12)].map(periodOf)
  const place = usePlaceFilter(ProID, '位置')
  const panel = ref(nothing())
  const mine = ref<boolean | null>(null)
  const period = ref<number | null>(null)
  const wish = shallowRef<Partial<MeasureModel>>({})

  const source = useLoader({
    silent: true,
    load: () => MeasureListService.GetListMeasureItem({ PostContent: { OrderBy: 'CreateTime asc', IsDeleted: false } }),
  })
  const item = reactive(createListFilter<MeasureItem>('检查项', [], 'MeasureItemName', { source }))
  watch(
    () => source.data,
    (items = []) => {
      item.data = items.filter(({ Level }) => Number(Level) === 1)
    },
  )

  /** Applies the filter for the user's own records. Call it before each load. `take` applies the other filters. */
  function follow() {
    mine.value = panel.value.mine
  }

  function take() {
    const { BuildingID, BuildingUnitID, FloorID, RoomID } = (chosenCascaderEntries(place.item).at(-1) ??
      {}) as Partial<Place>
    wish.value = { MeasureItemID: chosenFilterOption(item)?.MeasureItemID, BuildingID, BuildingUnitID, FloorID, RoomID }
    period.value = panel.value.dataSelect
    follow()
  }

  return {
    items: [
      item,
      place.item,
      createSlotFilter('更多', 'more', {
        count: () => countSetFilterFields({ mine: mine.value, period: period.value }),
      }),
    ],
    panel,
    chosenItem: () => wish.value.MeasureItemID,
    filter: computed(() =>
      present({
        ...wish.value,
        ProID,
        IsDeleted: false,
        OrderBy: 'CreateTime desc',
        dataSelect: period.value,
        ...(period.value !== null && periods[period.value]),
        CreaterID: mine.value && signedInUser()?.ID,
      }),
    ),
    follow,
    take,
    /** Call it when a filter opens: loads options again that have failed to load. */
    open() {
      for (const list of [source, place.source]) if (list.failure) list.retry()
    },
    reset() {
      panel.value = nothing()
      chooseFilterOption(item, null)
      clearCascaderEntries(place.item)
      take()
    },
  }
}
