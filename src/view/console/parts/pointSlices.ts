import { type Slice, slicesFrom } from '@/components/dashboard'
import type { BusinessTotal } from '@/services/points'

/** The last one is that of all others together. */
const COLORS = [
  '#ffc53d', '#73d13d', '#597ef7', '#ff7a45', '#ffec3d', '#36cfc9', '#9254de', '#ffa940', '#bae637', '#40a9ff', '#80848f',
]
const MOST = 10

/**
 * The ten strongest businesses, each in the colour of its place, and all others as one. What cost more points than it
 * brought has no part in a whole.
 */
export function slicesOf(sorted: readonly BusinessTotal[]): Slice[] {
  const earning = sorted.map(({ BusinessTypeName: name, TotalScore }) => ({ name, value: Number(TotalScore) }))
    .filter(({ value }) => value >= 0)
  return slicesFrom(earning, COLORS, MOST, earning.length > MOST)
}
