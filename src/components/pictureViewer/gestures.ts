import { onBeforeUnmount } from 'vue'
import type { Point } from './geometry'

const HOLD = 800
/** In px. Smaller movements are ignored: a resting finger trembles. */
const TREMBLE = 8
/** In ms. The click of a mouse follows within this time after its button is released. */
const CLICK = 50

interface Gestures {
  /** The first finger touches the screen. */
  begin(): void
  drag(step: Point): void
  pinch(factor: number, about: Point, step: Point): void
  hold(): void
  /** The last finger has left the screen, `time` ms after the first one has touched it. */
  end(time: number): void
}

const between = (one: Point, other: Point): Point => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 })
const distance = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y)

/** Recognises gestures, and returns the event listeners for an element. Points are in px from its upper left corner. */
export function usePictureGestures(gestures: Gestures) {
  const fingers = new Map<number, Point>()
  let holding: ReturnType<typeof setTimeout> | undefined
  let begun = 0
  let ended = 0
  let moved = false

  const stopHolding = () => clearTimeout(holding)
  onBeforeUnmount(stopHolding)

  function place({ clientX, clientY, currentTarget }: PointerEvent): Point {
    const { left, top } = (currentTarget as Element).getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  function pointerdown(event: PointerEvent) {
    if (event.button > 0) return
    stopHolding()
    if (!fingers.size) {
      begun = event.timeStamp
      moved = false
      holding = setTimeout(gestures.hold, HOLD)
      gestures.begin()
    }
    fingers.set(event.pointerId, place(event))
    if (fingers.size > 1) moved = true
  }

  function pointermove(event: PointerEvent) {
    const before = fingers.get(event.pointerId)
    if (!before) return
    const now = place(event)
    if (!moved && distance(before, now) < TREMBLE) return
    moved = true
    stopHolding()
    const [first, second] = fingers.values()
    fingers.set(event.pointerId, now)
    if (!second) return gestures.drag({ x: now.x - before.x, y: now.y - before.y })
    const [newFirst, newSecond] = fingers.values() as Iterable<Point> as [Point, Point]
    const [from, to] = [between(first!, second), between(newFirst, newSecond)]
    const spread = Math.max(1, distance(first!, second))
    gestures.pinch(distance(newFirst, newSecond) / spread, to, { x: to.x - from.x, y: to.y - from.y })
  }

  function pointerup(event: PointerEvent) {
    if (!fingers.delete(event.pointerId) || fingers.size) return
    stopHolding()
    ended = event.timeStamp
    gestures.end(ended - begun)
  }

  /** Keeps the browser from continuing a quick swipe: it would take the next tap for the end of that swipe. */
  function touchmove(event: TouchEvent) {
    if (moved) event.preventDefault()
  }

  /** Stops the click that follows when a mouse has dragged the picture: it would hit a button over the picture. */
  function click(event: MouseEvent) {
    if (moved && event.detail && event.timeStamp - ended < CLICK) event.stopPropagation()
  }

  const touches = { pointerdown, pointermove, touchmove, pointerup, pointercancel: pointerup, pointerleave: pointerup }
  return { touches, click }
}
