/** A tapped point, and the size of the area that was tapped, in px. */
export interface TappedPoint {
  clickX: number
  clickY: number
  pageWidth: number
  pageHeight: number
}

const WIDTH = 110
const HEIGHT = 44
/** In px, from the left edge of the buttons to the tapped point, if there is room. */
const REACH = 40
const GAP = 12

/**
 * Returns where the buttons go: above the tapped point, or below it near the top edge, and never beyond the sides of
 * the area. Their arrow points at the tapped point.
 */
export function countPosition({ clickX, clickY, pageWidth }: TappedPoint) {
  const left = Math.max(0, Math.min(clickX - REACH, pageWidth - WIDTH))
  const below = clickY < HEIGHT + GAP
  return { left, top: below ? clickY + GAP : clickY - HEIGHT - GAP, pointerLeft: clickX - left, below }
}
