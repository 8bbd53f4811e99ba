import { percentText, sumOf } from '@/services/reportViews'

/** Deliveries that somebody has decided on, and those that have passed. */
export interface Batches {
  AcceptanceCount: number
  PassCount: number
}

const passRate = ({ AcceptanceCount, PassCount }: Batches) =>
  Number(AcceptanceCount) ? percentText(PassCount, AcceptanceCount) : 0

export const batchValues = (batches: Batches) => [batches.AcceptanceCount || 0, `${passRate(batches)}%`]

export function batchTotals(rows: readonly (Batches & object)[]) {
  const [AcceptanceCount, PassCount] = [sumOf(rows, 'AcceptanceCount'), sumOf(rows, 'PassCount')]
  return [AcceptanceCount, passRate({ AcceptanceCount, PassCount })]
}
