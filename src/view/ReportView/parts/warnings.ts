import { sumOfField } from '@/services/reportViews'

/** The number of plan nodes with a first-level warning (`ACount`) and with a second-level one (`BCount`). */
export interface WarningCounts {
  ACount: number
  BCount: number
}

export const warningCaptions = [
  { text: '1级预警节点', tone: 'red' },
  { text: '2级预警节点', tone: 'orange' },
] as const
export const warningValues = ({ ACount, BCount }: WarningCounts) => [ACount || 0, BCount || 0]
export const warningTotals = (rows: readonly (WarningCounts & object)[]) => [
  sumOfField(rows, 'ACount'),
  sumOfField(rows, 'BCount'),
]
