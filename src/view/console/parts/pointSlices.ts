import type { Slice } from '@/components/dashboard'
import type { BusinessTotal } from '@/services/points'

const COLORS = [
  '#ffc53d', '#73d13d', '#597ef7', '#ff7a45', '#ffec3d', '#36cfc9', '#9254de', '#ffa940', '#bae637', '#40a9ff',
]
const REST = { name: '其他', color: '#80848f' }

/**
 * The ten strongest businesses, each in the colour of its place, and all others as one. What cost more points than it
 * brought has no part in a whole.
 */
export function slicesOf(sorted: readonly BusinessTotal[]): Slice[] {
  const earning = sorted.filter(({ TotalScore }) => TotalScore >= 0)
  const slices = COLORS.flatMap((color, place) => {
    const business = earning[place]
    return business ? [{ name: business.BusinessTypeName, value: business.TotalScore, color }] : []
  })
  const rest = earning.slice(COLORS.length)
  const value = rest.reduce((sum, { TotalScore }) => sum + TotalScore, 0)
  return rest.length ? [...slices, { ...REST, value }] : slices
}
