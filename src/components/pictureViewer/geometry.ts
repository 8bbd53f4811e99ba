export interface Size {
  width: number
  height: number
}

export interface Point {
  x: number
  y: number
}

/** Where a picture lies in its viewer: its upper left corner, and its size as a multiple of the fitted one. */
export interface Placement extends Point {
  scale: number
}

/** The whole picture fits; a small one isn't enlarged. */
export function fittedSize(picture: Size, room: Size): Size {
  const ratio = Math.min(1, room.width / picture.width, room.height / picture.height)
  return { width: picture.width * ratio, height: picture.height * ratio }
}

const shownSize = (size: Size, scale: number): Size => ({
  width: Math.round(size.width * scale),
  height: Math.round(size.height * scale),
})

/** Such a picture is moved by one finger, which otherwise turns to the next one. */
export function exceeds(size: Size, scale: number, room: Size): boolean {
  const { width, height } = shownSize(size, scale)
  return width > room.width || height > room.height
}

const settledEdge = (edge: number, length: number, room: number) =>
  length > room ? Math.min(0, Math.max(room - length, edge)) : Math.round((room - length) / 2)

/** Where a picture springs when it is let go: no gap beside a large one, a small one in the middle. */
export function settled({ x, y, scale }: Placement, size: Size, room: Size): Placement {
  const rested = Math.max(1, scale)
  const { width, height } = shownSize(size, rested)
  return { x: settledEdge(x, width, room.width), y: settledEdge(y, height, room.height), scale: rested }
}

/** The point of the picture that lies under the fingers stays there. */
export function zoomed({ x, y, scale }: Placement, newScale: number, about: Point): Placement {
  const ratio = newScale / scale
  return { x: about.x - (about.x - x) * ratio, y: about.y - (about.y - y) * ratio, scale: newScale }
}
