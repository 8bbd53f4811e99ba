import type { PlanPlace } from '../../src/utils/planPlaces'

const isShare = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 100

/** A place on a plan, as phones send it; null for a text that is none. */
export function readPlace(text: string): PlanPlace | null {
  try {
    const { left, top } = JSON.parse(text) as Record<string, unknown>
    return isShare(left) && isShare(top) ? { left, top } : null
  } catch {
    return null
  }
}
