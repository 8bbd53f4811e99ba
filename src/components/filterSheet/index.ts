import { computed, watchEffect } from 'vue'
import { NativeUtil } from '@/native'
import { TEAL } from '@/style/colors'
import { givenFields } from '@/utils/givenFields'

export { default as ChoiceSheet } from './ChoiceSheet.vue'
export { default as FilterSheet } from './FilterSheet.vue'

/** What every filter of this kind holds; days as "yyyy-MM-dd". */
export interface SheetTimes {
  /** Their ids. */
  buildings: string[]
  startTime: string
  endTime: string
}

const FILTER = '\uE652'

/** How many choices it holds; a chosen record has an id and a name, a time two days. */
function countChosen(sheet: SheetTimes): number {
  const { startTime, endTime, ...others } = givenFields(sheet)
  return Object.keys(others).filter((field) => !field.endsWith('ID')).length + Number(Boolean(startTime || endTime))
}

/** The button that opens the sheet tells how many filters of it hold. Answers that number. */
export function useFilterButton(sheet: () => SheetTimes | undefined) {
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

/** The server is asked for what was filled in alone, the newest first. Both days count whole. */
export function askedFields<Fields extends object>({ buildings, startTime, endTime }: SheetTimes, fields: Fields) {
  return givenFields({
    ...fields,
    BuildIDList: buildings,
    CreateStartTime: startTime && `${startTime} 00:00:00`,
    CreateEndTime: endTime && `${endTime} 23:59:59`,
    OrderBy: 'CreateTime desc' as const,
  })
}
