/** The position and width of a label on the screen, in px. */
export interface MapLabelBox {
  x: number
  y: number
  width: number
}

/** Returns how many px each label must rise so that none covers another. */
export function computeMapLabelRises(boxes: readonly MapLabelBox[], height: number): number[] {
  const standing: MapLabelBox[] = []
  return boxes.map((box) => {
    const covered = (y: number) =>
      standing.find(
        (other) => Math.abs(other.x - box.x) < (other.width + box.width) / 2 && Math.abs(other.y - y) < height,
      )
    let { y } = box
    for (let other = covered(y); other; other = covered(y)) y = other.y - height
    standing.push({ ...box, y })
    return box.y - y
  })
}
