import { sumOfField } from '@/services/reportViews'

/** The number of plan nodes with a first-level warning (`ACount`) and with a second-level one (`BCount`). */
export interface ScheduleWarningCounts {
  ACount: number
  BCount: number
}

export const scheduleWarningCaptions = [
  { text: '1级预警节点', tone: 'red' },
  { text: '2级预警节点', tone: 'orange' },
] as const
export const scheduleWarningValues = ({ ACount, BCount }: ScheduleWarningCounts) => [ACount || 0, BCount || 0]
export const scheduleWarningTotals = (rows: readonly (ScheduleWarningCounts & object)[]) => [
  sumOfField(rows, 'ACount'),
  sumOfField(rows, 'BCount'),
]
