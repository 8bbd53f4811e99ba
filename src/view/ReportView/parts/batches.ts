/*
 * Formats the counts of inspected batches for a line and adds them up for the totals, with the
 * same pass rate in both.
 */
import { percentText, sumOfField } from '@/services/reportViews'

/** The number of deliveries that were inspected, and of those that passed. */
export interface MaterialBatchCounts {
  AcceptanceCount: number
  PassCount: number
}

/**
 * Without inspected batches the rate is 0, which avoids a division by zero.
 */
const passRate = ({ AcceptanceCount, PassCount }: MaterialBatchCounts) =>
  Number(AcceptanceCount) ? percentText(PassCount, AcceptanceCount) : 0

export const materialBatchValues = (batches: MaterialBatchCounts) => [
  batches.AcceptanceCount || 0,
  `${passRate(batches)}%`,
]

export function materialBatchTotals(rows: readonly (MaterialBatchCounts & object)[]) {
  const [AcceptanceCount, PassCount] = [sumOfField(rows, 'AcceptanceCount'), sumOfField(rows, 'PassCount')]
  return [AcceptanceCount, passRate({ AcceptanceCount, PassCount })]
}
