import { percentText, sumOfField } from '@/services/reportViews'

/** The number of deliveries that were inspected, and of those that passed. */
export interface BatchCounts {
  AcceptanceCount: number
  PassCount: number
}

const passRate = ({ AcceptanceCount, PassCount }: BatchCounts) =>
  Number(AcceptanceCount) ? percentText(PassCount, AcceptanceCount) : 0

export const batchValues = (batches: BatchCounts) => [batches.AcceptanceCount || 0, `${passRate(batches)}%`]

export function batchTotals(rows: readonly (BatchCounts & object)[]) {
  const [AcceptanceCount, PassCount] = [sumOfField(rows, 'AcceptanceCount'), sumOfField(rows, 'PassCount')]
  return [AcceptanceCount, passRate({ AcceptanceCount, PassCount })]
}
