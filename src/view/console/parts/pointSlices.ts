import { type ChartSlice, createChartSlices } from '@/components/dashboard'
import type { BusinessScore } from '@/services/points'
import { SLICE_COLORS } from '@/style/colors'

const MAX_BUSINESSES = 10

/**
 * Returns chart slices for the ten businesses with the highest scores, and one slice for the others, if there are more.
 * Leaves out negative scores, which can't be shown as a part of the whole.
 */
export function createScoreSlices(sorted: readonly BusinessScore[]): ChartSlice[] {
  const earning = sorted
    .map(({ BusinessTypeName: name, TotalScore }) => ({ name, value: TotalScore }))
    .filter(({ value }) => value >= 0)
  return createChartSlices(earning, SLICE_COLORS, MAX_BUSINESSES, earning.length > MAX_BUSINESSES)
}
