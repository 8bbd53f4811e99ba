export interface PixelSize {
  width: number
  height: number
}

export interface Point {
  x: number
  y: number
}

/**
 * Where a picture lies in its viewer: the upper left corner in px, and the scale, in which 1 is the size from
 * `fittedPictureSize`.
 */
export interface PicturePlacement extends Point {
  scale: number
}

/** Returns the size at which the whole picture fits into the room. Small pictures aren't enlarged. */
export function fittedPictureSize(picture: PixelSize, room: PixelSize): PixelSize {
  const ratio = Math.min(1, room.width / picture.width, room.height / picture.height)
  return { width: picture.width * ratio, height: picture.height * ratio }
}

const shownSize = (size: PixelSize, scale: number): PixelSize => ({
  width: Math.round(size.width * scale),
  height: Math.round(size.height * scale),
})

/**
 * True if the picture is larger than its viewer: one finger then moves the picture. Otherwise one finger turns to the
 * next picture.
 */
export function isPictureLargerThanViewer(size: PixelSize, scale: number, room: PixelSize): boolean {
  const { width, height } = shownSize(size, scale)
  return width > room.width || height > room.height
}

const settledEdge = (edge: number, length: number, room: number) =>
  length > room ? Math.min(0, Math.max(room - length, edge)) : Math.round((room - length) / 2)

/**
 * Returns where a released picture comes to rest: a large one leaves no gap at the edges, a small one is centred. A
 * picture smaller than `fittedPictureSize` grows back to it.
 */
export function restingPlacement(
  { x, y, scale }: PicturePlacement,
  size: PixelSize,
  room: PixelSize,
): PicturePlacement {
  const rested = Math.max(1, scale)
  const { width, height } = shownSize(size, rested)
  return { x: settledEdge(x, width, room.width), y: settledEdge(y, height, room.height), scale: rested }
}

/** Returns the placement at a new scale. The point of the picture at `about`, between the fingers, stays there. */
export function zoomedPlacement({ x, y, scale }: PicturePlacement, newScale: number, about: Point): PicturePlacement {
  const ratio = newScale / scale
  return { x: about.x - (about.x - x) * ratio, y: about.y - (about.y - y) * ratio, scale: newScale }
}
