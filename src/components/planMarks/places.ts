/** A place on a plan, in percent of its width and height: the same spot at every size. */
export interface PlanPlace {
  left: number
  top: number
}

type Area = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

const within = (percent: number) => Math.min(100, Math.max(0, percent))

/** Where a finger touches the plan. */
export const placeAt = (area: Area, { clientX, clientY }: { clientX: number; clientY: number }): PlanPlace => ({
  left: within(((clientX - area.left) / area.width) * 100),
  top: within(((clientY - area.top) / area.height) * 100),
})

/** Where a mark is after it was moved by so many px. */
export const movedPlace = ({ left, top }: PlanPlace, area: Area, step: { x: number; y: number }): PlanPlace => ({
  left: within(left + (step.x / area.width) * 100),
  top: within(top + (step.y / area.height) * 100),
})
