import type { PlanArea, TouchPoint, PlanPlace } from '@/utils/planPlaces'

export interface PlanDot extends PlanPlace {
  color: string
}

/** Diameter of a dot in px, at any zoom. Its upper left corner lies on its place. */
export const PLAN_DOT_DIAMETER = 10
/** In px. A tap within this distance from the middle of a dot counts for the dot. */
const REACH = 16

/** Returns the index of the dot that is nearest to a tap; -1 if none is in reach. */
export function planDotIndexAt(dots: readonly PlanPlace[], area: PlanArea, { clientX, clientY }: TouchPoint): number {
  const [x, y] = [clientX - area.left - PLAN_DOT_DIAMETER / 2, clientY - area.top - PLAN_DOT_DIAMETER / 2]
  let nearest = -1
  let distance = REACH
  for (const [index, { left, top }] of dots.entries()) {
    const away = Math.hypot((left / 100) * area.width - x, (top / 100) * area.height - y)
    if (away > distance) continue
    nearest = index
    distance = away
  }
  return nearest
}
