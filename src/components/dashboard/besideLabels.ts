import type { ArcElement, Chart as Drawing } from 'chart.js'

const SIZE = 12
const LINE = 18
/** In px: the height of a label whose share stands below the name. */
const TWO_LINES = 29
/** In px, from the edge of the ring to the bend in a label's line. */
const REACH = 8

/**
 * Moves sorted positions apart until neighbours have a distance of at least `gap`. They stay between `from` and `to` if
 * there is room.
 */
export function spreadLabelPositions(
  places: readonly number[],
  gap: number,
  [from, to]: readonly [number, number],
): number[] {
  const moved = [...places]
  for (let index = 0; index < moved.length; index++) {
    moved[index] = Math.max(moved[index]!, index ? moved[index - 1]! + gap : from)
  }
  for (let index = moved.length - 1; index >= 0; index--) {
    moved[index] = Math.min(moved[index]!, index < moved.length - 1 ? moved[index + 1]! - gap : to)
  }
  return moved
}

/** A slice with a smaller share counts as narrow: there is little room for its label. */
const NARROW = 0.08

/**
 * Returns by how many degrees to rotate a ring. The slices from the first narrow one to the last are then centred at
 * the left, where their labels have room.
 */
export function ringRotation(values: readonly number[]): number {
  const sum = values.reduce((total, value) => total + value, 0)
  const first = values.findIndex((value) => value < sum * NARROW)
  if (first < 0) return 0
  const before = values.slice(0, first).reduce((total, value) => total + value, 0) / sum
  return 270 - ((before + 1) / 2) * 360
}

interface Slice {
  text: string
  color: string
  /** The point on the edge of the ring where the label's line begins. */
  x: number
  y: number
  /** The horizontal position at which the label's line bends. */
  bend: number
}

function shortened(context: CanvasRenderingContext2D, text: string, end: string, room: number): string {
  let kept = text
  while (kept.length > 1 && context.measureText(`${kept}${kept === text ? '' : '…'}${end}`).width > room)
    kept = kept.slice(0, -1)
  return `${kept}${kept === text ? '' : '…'}${end}`
}

/**
 * Returns the name and its share as one line, or as two if they are too long for one and `mayBreak` is set. Shortens a
 * name that still doesn't fit.
 */
function linesOf(context: CanvasRenderingContext2D, text: string, room: number, mayBreak: boolean): string[] {
  const place = text.lastIndexOf(' ')
  const [name, share] = [text.slice(0, place), text.slice(place + 1)]
  if (!mayBreak || context.measureText(text).width <= room) return [shortened(context, name, ` ${share}`, room)]
  return [shortened(context, name, '', room), share]
}

function writeSide(drawing: Drawing, slices: Slice[], isRight: boolean, textColor: string) {
  const { ctx: context, width, height } = drawing
  const sorted = [...slices].sort((one, other) => one.y - other.y)
  const edge = isRight ? width : 0
  context.font = `${SIZE}px sans-serif`
  context.textAlign = isRight ? 'right' : 'left'
  context.textBaseline = 'middle'
  const mayBreak = sorted.length * TWO_LINES <= height
  const texts = sorted.map(({ text, bend }) => linesOf(context, text, Math.abs(edge - bend) - 4, mayBreak))
  const gap = texts.some(({ length }) => length > 1) ? TWO_LINES : LINE
  const places = spreadLabelPositions(
    sorted.map(({ y }) => y),
    gap,
    [gap / 2, height - gap / 2],
  )
  sorted.forEach(({ color, x, y, bend }, index) => {
    const place = places[index]!
    const lines = texts[index]!
    const end = edge + (isRight ? -1 : 1) * (Math.max(...lines.map((line) => context.measureText(line).width)) + 4)
    context.strokeStyle = color
    context.lineWidth = 1
    context.beginPath()
    context.moveTo(x, y)
    context.lineTo(bend, place)
    context.lineTo(end, place)
    context.stroke()
    context.fillStyle = textColor
    lines.forEach((line, number) =>
      context.fillText(line, edge, place + (number - (lines.length - 1) / 2) * (SIZE + 2)),
    )
  })
}

type Arc = Record<'x' | 'y' | 'startAngle' | 'endAngle' | 'outerRadius', number>

/** Writes the label of each slice at the left or right edge of the drawing, with a line that leads to the slice. */
export function writeLabelsBesideRing(drawing: Drawing, texts: readonly string[], textColor: string) {
  const { data: arcs } = drawing.getDatasetMeta(0)
  const colors = drawing.data.datasets[0]!.backgroundColor as string[]
  const slices = (arcs as unknown as ArcElement[]).map((arc, index) => {
    const { x, y, startAngle, endAngle, outerRadius } = arc.getProps([
      'x',
      'y',
      'startAngle',
      'endAngle',
      'outerRadius',
    ]) as unknown as Arc
    const angle = (startAngle + endAngle) / 2
    const isRight = Math.cos(angle) >= 0
    return {
      text: texts[index] ?? '',
      color: colors[index] ?? textColor,
      isRight,
      x: x + Math.cos(angle) * outerRadius,
      y: y + Math.sin(angle) * outerRadius,
      bend: x + (isRight ? 1 : -1) * (outerRadius + REACH),
    }
  })
  for (const isRight of [false, true]) {
    writeSide(
      drawing,
      slices.filter((slice) => slice.isRight === isRight),
      isRight,
      textColor,
    )
  }
}
