import type { Area, Finger, PlanPlace } from '@/utils/planPlaces'

export interface PlanDot extends PlanPlace {
  color: string
}

/** Its size in px, at every zoom. The upper left corner lies on its place. */
export const DOT = 10
/** How far from its middle a finger still means it, in px. */
const REACH = 16

/** The dot that a finger means; -1 where it means the plan. Of several it is the nearest. */
export function dotAt(dots: readonly PlanPlace[], area: Area, { clientX, clientY }: Finger): number {
  const [x, y] = [clientX - area.left - DOT / 2, clientY - area.top - DOT / 2]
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
