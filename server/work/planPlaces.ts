import type { PlanPlace } from '../../src/utils/planPlaces'

const isShare = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 100

/** Reads a place on a plan, in percent of its width and height. Null if the text contains none. */
export function parsePlanPlace(text: string): PlanPlace | null {
  try {
    const { left, top } = JSON.parse(text) as Record<string, unknown>
    return isShare(left) && isShare(top) ? { left, top } : null
  } catch {
    return null
  }
}
