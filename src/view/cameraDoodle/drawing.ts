import { computed, onBeforeUnmount, type Ref, ref, shallowRef, watch } from 'vue'
import { type Doodle, drawDoodle, drawStroke, type Label, labelAt, type Paper, type Point } from './doodle'

/** In px of the screen: a gloved finger at rest still trembles. */
const TREMBLE = 8

const EMPTY: Doodle = { strokes: [], labels: [], isWiped: false }

interface Touch {
  id: number
  start: Point
  moved: boolean
  points: Point[]
}

interface Options {
  canvas: Readonly<Ref<HTMLCanvasElement | null>>
  /** Drawings of an earlier time. */
  earlier: () => CanvasImageSource | null
  color: () => string
  /** A label was tapped. */
  edit: (label: Label) => void
}

/** The drawing on the canvas, which a finger continues and moves about, with every earlier state of it. */
export function useDrawing({ canvas, earlier, color, edit }: Options) {
  const states = shallowRef<readonly Doodle[]>([EMPTY])
  const doodle = computed(() => states.value.at(-1)!)
  const grabbed = shallowRef<Label | null>(null)
  const isDragging = ref(false)
  let touch: Touch | null = null
  let frame = 0

  const change = (fields: Partial<Doodle>) => { states.value = [...states.value, { ...doodle.value, ...fields }] }

  function paper(): Paper {
    const element = canvas.value!
    return { context: element.getContext('2d')!, scale: element.width / element.getBoundingClientRect().width }
  }

  function place({ clientX, clientY }: PointerEvent): Point {
    const { left, top } = canvas.value!.getBoundingClientRect()
    const { scale } = paper()
    return { x: (clientX - left) * scale, y: (clientY - top) * scale }
  }

  /** What it looks like while a label is on its way. */
  function shown(): [Doodle, Label | undefined] {
    const { value: label } = grabbed
    const at = touch?.points.at(-1)
    if (!label || !isDragging.value || !at) return [doodle.value, undefined]
    const moved = { ...label, ...at }
    return [{ ...doodle.value, labels: doodle.value.labels.map((each) => (each === label ? moved : each)) }, moved]
  }

  const draw = () => {
    const [current, moved] = shown()
    if (canvas.value) drawDoodle(paper(), current, earlier(), moved)
  }

  function drawSoon() {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(draw)
  }
  onBeforeUnmount(() => cancelAnimationFrame(frame))
  watch([doodle, earlier], drawSoon, { flush: 'post' })

  function pointerdown(event: PointerEvent) {
    if (touch || event.button > 0) return
    const start = place(event)
    touch = { id: event.pointerId, start, moved: false, points: [start] }
    grabbed.value = labelAt(paper(), doodle.value.labels, start) ?? null
    canvas.value!.setPointerCapture(event.pointerId)
  }

  function pointermove(event: PointerEvent) {
    if (touch?.id !== event.pointerId) return
    const now = place(event)
    const { start, points } = touch
    touch.moved ||= Math.hypot(now.x - start.x, now.y - start.y) > TREMBLE * paper().scale
    if (!touch.moved) return
    // Browsers report several places of a fast finger at once.
    const places = event.getCoalescedEvents?.().map(place) ?? []
    const added = places.length ? places : [now]
    const last = points.at(-1)!
    points.push(...added)
    isDragging.value = grabbed.value !== null
    if (isDragging.value) drawSoon()
    else drawStroke(paper(), { color: color(), points: [last, ...added] })
  }

  function dropLabel(label: Label, { x, y }: Point) {
    const { width, height } = canvas.value!
    const isInside = x >= 0 && y >= 0 && x <= width && y <= height
    change({ labels: doodle.value.labels.flatMap((each) => (each === label ? (isInside ? { ...label, x, y } : []) : each)) })
  }

  function pointerup(event: PointerEvent) {
    if (touch?.id !== event.pointerId) return
    const { moved, points } = touch
    const label = grabbed.value
    touch = grabbed.value = null
    isDragging.value = false
    if (label && moved) dropLabel(label, points.at(-1)!)
    else if (label) edit(label)
    else if (moved) change({ strokes: [...doodle.value.strokes, { color: color(), points }] })
  }

  /** Without an earlier label, the text stands in the middle. */
  function write(text: string, textColor: string, label: Label | null) {
    const { width, height } = canvas.value!
    const written = { x: width / 2, y: height / 2, ...label, text, color: textColor }
    const others = doodle.value.labels.filter((each) => each !== label)
    if (text.trim() || label) change({ labels: text.trim() ? [...others, written] : others })
  }

  return {
    isDragging,
    isChanged: computed(() => states.value.length > 1),
    canWipe: computed(() =>
      doodle.value.strokes.length + doodle.value.labels.length > 0 || (earlier() !== null && !doodle.value.isWiped)),
    draw,
    write,
    wipe: () => change({ ...EMPTY, isWiped: true }),
    undo: () => { states.value = states.value.slice(0, -1) },
    touches: { pointerdown, pointermove, pointerup, pointercancel: pointerup },
  }
}
