/** A tapped point, in px of the area that can be tapped. */
export interface TappedPoint {
  clickX: number
  clickY: number
  pageWidth: number
  pageHeight: number
}

const WIDTH = 110
const HEIGHT = 44
/** From the box's left edge to the point, where there is room. */
const REACH = 40
const GAP = 12

/** The box stands above the point, below it near the top edge, and within the area's sides; its pointer aims at it. */
export function countPosition({ clickX, clickY, pageWidth }: TappedPoint) {
  const left = Math.max(0, Math.min(clickX - REACH, pageWidth - WIDTH))
  const below = clickY < HEIGHT + GAP
  return { left, top: below ? clickY + GAP : clickY - HEIGHT - GAP, pointerLeft: clickX - left, below }
}
