/** A place on a plan, in percent of the plan's width and height, so that it fits every size. */
export interface PlanPlace {
  left: number
  top: number
}

export type PlanArea = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

export type TouchPoint = Pick<MouseEvent, 'clientX' | 'clientY'>

/**
 * The place where a finger touches the plan. One percent of the plan's width or height, in px, is rounded to `decimals`
 * decimal places.
 */
export function planPlaceOfTouch(
  { left, top, width, height }: PlanArea,
  { clientX, clientY }: TouchPoint,
  decimals = 4,
): PlanPlace {
  const share = (offset: number, size: number) =>
    Math.min(100, Math.max(0, offset) / Number((size / 100).toFixed(decimals)))
  return { left: share(clientX - left, width), top: share(clientY - top, height) }
}
