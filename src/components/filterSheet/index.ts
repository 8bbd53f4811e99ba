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

/** The server is asked for what was filled in alone, the newest first. Both days count whole. */
export function askedFields<Fields extends object>({ buildings, startTime, endTime }: SheetTimes, fields: Fields) {
  return givenFields({
    ...fields, BuildIDList: buildings, CreateStartTime: startTime && `${startTime} 00:00:00`,
    CreateEndTime: endTime && `${endTime} 23:59:59`, OrderBy: 'CreateTime desc' as const,
  })
}
