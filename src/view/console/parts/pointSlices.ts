import { type Slice, slicesFrom } from '@/components/dashboard'
import type { BusinessTotal } from '@/services/points'
import { SLICES } from '@/style/colors'

const MOST = 10

/**
 * The ten strongest businesses, each in the colour of its place, and all others as one. What cost more points than it
 * brought has no part in a whole.
 */
export function slicesOf(sorted: readonly BusinessTotal[]): Slice[] {
  const earning = sorted
    .map(({ BusinessTypeName: name, TotalScore }) => ({ name, value: Number(TotalScore) }))
    .filter(({ value }) => value >= 0)
  return slicesFrom(earning, SLICES, MOST, earning.length > MOST)
}
