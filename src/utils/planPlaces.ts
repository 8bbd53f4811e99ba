/** A place on a plan, in percent of its width and height: the same spot at every size. */
export interface PlanPlace {
  left: number
  top: number
}

export type Area = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export type Finger = Pick<MouseEvent, 'clientX' | 'clientY'>

/** Where a finger touches the plan. A hundredth of the plan's size is taken with so many decimals. */
export function placeAt({ left, top, width, height }: Area, { clientX, clientY }: Finger, decimals = 4): PlanPlace {
  const share = (offset: number, size: number) =>
    Math.min(100, Math.max(0, offset) / Number((size / 100).toFixed(decimals)))
  return { left: share(clientX - left, width), top: share(clientY - top, height) }
}
