import { sumOfField } from '@/services/reportViews'

/** The number of plan nodes with a first-level warning (`ACount`) and with a second-level one (`BCount`). */
export interface Warnings {
  ACount: number
  BCount: number
}

export const captions = [
  { text: '1级预警节点', tone: 'red' },
  { text: '2级预警节点', tone: 'orange' },
] as const
export const levels = ({ ACount, BCount }: Warnings) => [ACount || 0, BCount || 0]
export const totals = (rows: readonly (Warnings & object)[]) => [sumOfField(rows, 'ACount'), sumOfField(rows, 'BCount')]
