/** A place on a plan, in percent of its width and height: the same spot at every size. */
export interface PlanPlace {
  left: number
  top: number
}

export type Area = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export type Finger = Pick<MouseEvent, 'clientX' | 'clientY'>

const share = (offset: number, size: number) => Math.max(0, offset) / Number((size / 100).toFixed(4))

/** Where a finger touches the plan. */
export const placeAt = (area: Area, { clientX, clientY }: Finger): PlanPlace =>
  ({ left: share(clientX - area.left, area.width), top: share(clientY - area.top, area.height) })
