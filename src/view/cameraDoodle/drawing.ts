import { onBeforeUnmount, type Ref, ref, watch } from 'vue'
import {
  drawDoodle,
  drawDoodleStroke,
  type DoodleLabel,
  findDoodleLabelAt,
  type DoodleCanvas,
  type PhotoPosition,
} from './doodle'
import type { useDoodleState } from './states'

/** In px of the screen. A touch that moves less than this is a tap: a gloved finger trembles. */
const TREMBLE = 8

interface Touch {
  id: number
  moved: boolean
  points: PhotoPosition[]
  label?: DoodleLabel
}

interface Options {
  canvas: Readonly<Ref<HTMLCanvasElement | null>>
  states: ReturnType<typeof useDoodleState>
  /** The drawing that was saved earlier. */
  earlier: () => CanvasImageSource | null
  color: () => string
  /** Called when the user taps a label. */
  edit: (label: DoodleLabel) => void
}

function paperOf(canvas: HTMLCanvasElement): DoodleCanvas {
  return { context: canvas.getContext('2d')!, scale: canvas.width / canvas.getBoundingClientRect().width }
}

function placeOn(canvas: HTMLCanvasElement, { clientX, clientY }: PointerEvent): PhotoPosition {
  const { left, top } = canvas.getBoundingClientRect()
  const { scale } = paperOf(canvas)
  return { x: (clientX - left) * scale, y: (clientY - top) * scale }
}

const isOn = ({ width, height }: HTMLCanvasElement, { x, y }: PhotoPosition) =>
  x >= 0 && y >= 0 && x <= width && y <= height

/** Repaints the canvas after each change. A label that is being dragged is drawn under the finger. */
function usePainting({ canvas, states, earlier }: Options, touch: () => Touch | null) {
  let frame = 0

  function paint() {
    if (!canvas.value) return
    const { label, moved, points } = touch() ?? {}
    const shown = label && moved ? { ...label, ...points!.at(-1)! } : undefined
    const labels = states.doodle.value.labels.map((each) => (shown && each === label ? shown : each))
    drawDoodle(paperOf(canvas.value), { ...states.doodle.value, labels }, earlier(), shown)
  }

  function paintSoon() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(paint)
  }
  onBeforeUnmount(() => cancelAnimationFrame(frame))
  watch([states.doodle, earlier, canvas], paintSoon, { flush: 'post' })
  return paintSoon
}

/** Lets the user draw strokes, and drag or tap labels. `touches` holds the listeners for the canvas. */
export function useDoodleTouches(options: Options) {
  const { canvas, states, color, edit } = options
  const isDragging = ref(false)
  let touch: Touch | null = null
  const paintSoon = usePainting(options, () => touch)

  function pointerdown(event: PointerEvent) {
    if (touch || event.button > 0) return
    const start = placeOn(canvas.value!, event)
    const label = findDoodleLabelAt(paperOf(canvas.value!), states.doodle.value.labels, start)
    touch = { id: event.pointerId, moved: false, points: [start], label }
    canvas.value!.setPointerCapture(event.pointerId)
  }

  function pointermove(event: PointerEvent) {
    if (touch?.id !== event.pointerId) return
    // One event may hold several positions of a fast finger.
    const events = event.getCoalescedEvents?.() ?? []
    const places = (events.length ? events : [event]).map((each) => placeOn(canvas.value!, each))
    const paper = paperOf(canvas.value!)
    const [start] = touch.points
    touch.moved ||= places.some(({ x, y }) => Math.hypot(x - start!.x, y - start!.y) > TREMBLE * paper.scale)
    if (!touch.moved) return
    const last = touch.points.at(-1)!
    touch.points.push(...places)
    isDragging.value = touch.label !== undefined
    if (touch.label) paintSoon()
    else drawDoodleStroke(paper, { color: color(), points: [last, ...places] })
  }

  /** Keeps the browser from scrolling on after a quick stroke: the next tap would only stop the scrolling. */
  function touchmove(event: TouchEvent) {
    if (touch?.moved) event.preventDefault()
  }

  function pointerup(event: PointerEvent) {
    if (touch?.id !== event.pointerId) return
    const { moved, points, label } = touch
    const end = points.at(-1)!
    touch = null
    isDragging.value = false
    if (label && !moved) edit(label)
    else if (label && isOn(canvas.value!, end)) states.moveLabel(label, end)
    else if (label) states.dropLabel(label)
    else if (moved) states.addStroke({ color: color(), points })
  }

  /**
   * The system has interrupted the touch, for example with a call. A stroke is kept, and a dragged label returns to its
   * place.
   */
  function pointercancel(event: PointerEvent) {
    if (touch?.id !== event.pointerId || !touch.label) return pointerup(event)
    touch = null
    isDragging.value = false
    paintSoon()
  }

  return { isDragging, touches: { pointerdown, pointermove, touchmove, pointerup, pointercancel } }
}
