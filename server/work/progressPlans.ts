import { defineTable } from '../store/table'

/** A node of a building's plan. */
export interface ScheduleItem {
  ScheduleItemID: string
  /** The plan; each building has one. */
  ScheduleID: string
  ProID: string
  ScheduleItemName: string
  /** As planned. */
  CompleteTime: string
  ActualCompleteTime: string | null
  /** 2: completed. */
  Status: number
  [field: string]: unknown
}

export const scheduleItems = defineTable<ScheduleItem>('scheduleItem', 'ScheduleItemID', { project: 'ProID' })
