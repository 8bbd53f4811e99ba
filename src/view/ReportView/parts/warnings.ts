import { sumOf } from '@/services/reportViews'

/** Nodes of plans at the first and at the second level of warning. */
export interface Warnings {
  ACount: number
  BCount: number
}

export const captions = [
  { text: '1级预警节点', tone: 'red' },
  { text: '2级预警节点', tone: 'orange' },
] as const
export const levels = ({ ACount, BCount }: Warnings) => [ACount || 0, BCount || 0]
export const totals = (rows: readonly (Warnings & object)[]) => [sumOf(rows, 'ACount'), sumOf(rows, 'BCount')]
