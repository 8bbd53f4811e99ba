import type { ArcElement, Chart as Drawing } from 'chart.js'

const SIZE = 12
const LINE = 18
/** Between a slice, the bend of its line and the text, in px. */
const REACH = 12

/** Moves places on a line apart until `gap` lies between neighbours, and keeps them between the ends where they fit. */
export function spread(places: readonly number[], gap: number, [from, to]: readonly [number, number]): number[] {
  const moved = [...places]
  for (let index = 0; index < moved.length; index++) {
    moved[index] = Math.max(moved[index]!, index ? moved[index - 1]! + gap : from)
  }
  for (let index = moved.length - 1; index >= 0; index--) {
    moved[index] = Math.min(moved[index]!, index < moved.length - 1 ? moved[index + 1]! - gap : to)
  }
  return moved
}

/** Narrower slices have little room for their lines. */
const NARROW = 0.08

/** By so many degrees a ring is turned for its narrow slices to lie at the left, one above the other. */
export function turnFor(values: readonly number[]): number {
  const sum = values.reduce((total, value) => total + value, 0)
  const first = values.findIndex((value) => value < sum * NARROW)
  if (first < 0) return 0
  const before = values.slice(0, first).reduce((total, value) => total + value, 0) / sum
  return 270 - ((before + 1) / 2) * 360
}

interface Slice {
  text: string
  color: string
  /** On the edge of the ring. */
  x: number
  y: number
  /** Where the line bends. */
  bend: number
}

function shortened(context: CanvasRenderingContext2D, text: string, room: number): string {
  const [name = '', ...rest] = text.split(' ')
  const end = rest.length ? ` ${rest.join(' ')}` : ''
  let kept = name
  while (kept.length > 1 && context.measureText(`${kept}${kept === name ? '' : '…'}${end}`).width > room) kept = kept.slice(0, -1)
  return `${kept}${kept === name ? '' : '…'}${end}`
}

function writeSide(drawing: Drawing, slices: Slice[], isRight: boolean, textColor: string) {
  const { ctx: context, width, height } = drawing
  const sorted = [...slices].sort((one, other) => one.y - other.y)
  const lines = spread(sorted.map(({ y }) => y), LINE, [LINE / 2, height - LINE / 2])
  const edge = isRight ? width : 0
  context.font = `${SIZE}px sans-serif`
  context.textAlign = isRight ? 'right' : 'left'
  context.textBaseline = 'middle'
  sorted.forEach(({ text, color, x, y, bend }, index) => {
    const line = lines[index]!
    const shown = shortened(context, text, Math.abs(edge - bend) - 4)
    const end = edge + (isRight ? -1 : 1) * (context.measureText(shown).width + 4)
    context.strokeStyle = color
    context.lineWidth = 1
    context.beginPath()
    context.moveTo(x, y)
    context.lineTo(bend, line)
    context.lineTo(end, line)
    context.stroke()
    context.fillStyle = textColor
    context.fillText(shown, edge, line)
  })
}

type Arc = Record<'x' | 'y' | 'startAngle' | 'endAngle' | 'outerRadius', number>

/** Writes a text for each slice beside the ring, at the edges of the drawing, with a line that leads to it. */
export function writeBeside(drawing: Drawing, texts: readonly string[], textColor: string) {
  const { data: arcs } = drawing.getDatasetMeta(0)
  const colors = drawing.data.datasets[0]!.backgroundColor as string[]
  const slices = (arcs as unknown as ArcElement[]).map((arc, index) => {
    const { x, y, startAngle, endAngle, outerRadius } =
      arc.getProps(['x', 'y', 'startAngle', 'endAngle', 'outerRadius']) as unknown as Arc
    const angle = (startAngle + endAngle) / 2
    const isRight = Math.cos(angle) >= 0
    return {
      text: texts[index] ?? '', color: colors[index] ?? textColor, isRight,
      x: x + Math.cos(angle) * outerRadius, y: y + Math.sin(angle) * outerRadius,
      bend: x + (isRight ? 1 : -1) * (outerRadius + REACH),
    }
  })
  for (const isRight of [false, true]) {
    writeSide(drawing, slices.filter((slice) => slice.isRight === isRight), isRight, textColor)
  }
}
