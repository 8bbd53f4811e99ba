export { default as ChoiceSheet } from './ChoiceSheet.vue'
export { default as FilterSheet } from './FilterSheet.vue'

/** What every filter of this kind holds; days as "yyyy-MM-dd". */
export interface SheetTimes {
  /** Their ids. */
  buildings: string[]
  startTime: string
  endTime: string
}
