import { computed, watchEffect } from 'vue'
import { NativeUtil } from '@/native'
import { TEAL } from '@/style/colors'
import { withoutEmptyFields } from '@/utils/givenFields'

export { default as ChoiceSheet } from './ChoiceSheet.vue'
export { default as FilterSheet } from './FilterSheet.vue'

/** The values that all filter sheets share; days as "yyyy-MM-dd". */
export interface FilterSheetValues {
  /** The ids of the chosen buildings. */
  buildings: string[]
  startTime: string
  endTime: string
}

const FILTER = '\uE652'

/**
 * Counts the filters that are set. A chosen record counts once, though it has an id and a name, and so does a period.
 */
function countChosen(sheet: FilterSheetValues): number {
  const { startTime, endTime, ...others } = withoutEmptyFields(sheet)
  return Object.keys(others).filter((field) => !field.endsWith('ID')).length + Number(Boolean(startTime || endTime))
}

/** Shows the filter button in the title bar, with the number of filters that are set. Returns that number. */
export function useFilterButton(sheet: () => FilterSheetValues | undefined) {
  const chosen = computed(() => {
    const given = sheet()
    return given ? countChosen(given) : 0
  })
  watchEffect(() => {
    const badge = String(chosen.value || '')
    NativeUtil.setMenuButton([{ content: FILTER, badge, config: { color: TEAL }, label: `筛选 ${badge}`.trim() }])
  })
  return chosen
}

/**
 * Converts the sheet's values into fields of a request, without empty fields. The period includes its first and last
 * day.
 */
export function toFilterRequest<Fields extends object>(
  { buildings, startTime, endTime }: FilterSheetValues,
  fields: Fields,
) {
  return withoutEmptyFields({
    ...fields,
    BuildIDList: buildings,
    CreateStartTime: startTime && `${startTime} 00:00:00`,
    CreateEndTime: endTime && `${endTime} 23:59:59`,
    OrderBy: 'CreateTime desc' as const,
  })
}
