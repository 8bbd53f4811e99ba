import { type ArcElement, type Chart as Drawing, type Plugin } from 'chart.js'
import { writeBeside } from './besideLabels'
import type { Ring } from './chart'

const SIZE = 13
const TOUCHED = 30
const LINE = 22

/** Dark text on light colours, white on dark ones. */
function textOn(color: string, dark: string): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/[\da-f]{2}/gi) ?? []).map((part) => parseInt(part, 16))
  return 0.299 * red + 0.587 * green + 0.114 * blue > 130 ? dark : '#fff'
}

interface Label {
  text: string
  x: number
  y: number
  color: string
  size?: number
  /** Sets the text off from what it may cross. */
  halo?: boolean
}

interface Colors {
  dark: string
  quiet: string
  ground: string
}

const fontOf = (size: number) => `600 ${size}px sans-serif`

function write(context: CanvasRenderingContext2D, label: Label, ground: string) {
  const { text, x, y, color, size = SIZE, halo } = label
  context.font = fontOf(size)
  context.fillStyle = color
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  if (halo) {
    context.strokeStyle = ground
    context.lineWidth = 4
    context.lineJoin = 'round'
    context.strokeText(text, x, y)
  }
  context.fillText(text, x, y)
}

/** What the drawing hangs on its data, beside what the library knows. */
interface Lettered {
  /** What stands at each value. */
  texts: string[]
  textColor?: string
  labels?: Ring['labels']
  centre?: readonly string[]
}

const letteredOf = (drawing: Drawing, dataset = 0) => drawing.data.datasets[dataset] as unknown as Lettered

/** Inside its slice; those of thin neighbours stand at two distances, clear of each other. The touched one is larger. */
function sliceLabel(drawing: Drawing, element: ArcElement, index: number, dark: string): Label | null {
  const { startAngle, endAngle, innerRadius, outerRadius } =
    element.getProps(['startAngle', 'endAngle', 'innerRadius', 'outerRadius'])
  if (endAngle === startAngle) return null
  const text = letteredOf(drawing).texts[index] ?? ''
  const isTouched = drawing.getActiveElements().some((active) => active.index === index)
  const isThin = (endAngle - startAngle) * (innerRadius + outerRadius) / 2 < Math.max(SIZE, text.length * 8) + 2
  const part = isThin ? [0.75, 0.3][index % 2]! : 0.5
  const radius = innerRadius + (outerRadius - innerRadius) * part
  const angle = (startAngle + endAngle) / 2
  const place = { x: element.x + radius * Math.cos(angle), y: element.y + radius * Math.sin(angle) }
  const colors = drawing.data.datasets[0]!.backgroundColor as string[]
  const color = isThin ? dark : textOn(colors[index]!, dark)
  return { ...place, text, color, size: isTouched ? TOUCHED : SIZE, halo: isThin }
}

/** Of the numbers over columns and points. */
const OVER_SIZE = 14
const OVER = 12
const APART = 15
const GAP = 1

interface Placed extends Label { index: number; width: number }

const areBeside = (one: Placed, other: Placed) => Math.abs(one.x - other.x) >= (one.width + other.width) / 2 + GAP

/**
 * Over the columns and points. Where they have no room beside each other, numbers of the same place stand one over the
 * other, and every second place gives way to its neighbours.
 */
function labelsOver(drawing: Drawing, dark: string): Label[] {
  const { left, right } = drawing.chartArea
  drawing.ctx.font = fontOf(OVER_SIZE)
  const labels = drawing.data.datasets.flatMap((_, dataset) => {
    const { texts, textColor: color = dark } = letteredOf(drawing, dataset)
    return drawing.getDatasetMeta(dataset).data.flatMap((element, index): Placed[] => {
      const { x, y } = element.getProps(['x', 'y'], true) as { x: number; y: number }
      const text = texts[index]
      if (!text) return []
      const { width } = drawing.ctx.measureText(text)
      // Clear of the numbers of the axes.
      const inside = Math.min(Math.max(x, left + width / 2), right - width / 2)
      return [{ text, x: inside, y: y - OVER, color, size: OVER_SIZE, halo: true, index, width }]
    })
  }).sort((one, other) => one.index % 2 - other.index % 2 || one.index - other.index || other.y - one.y)
  labels.forEach((label, place) => {
    const neighbours = labels.slice(0, place).filter((other) => !areBeside(label, other)).sort((one, other) => other.y - one.y)
    for (const { y } of neighbours) if (Math.abs(label.y - y) < APART) label.y = y - APART
  })
  return labels
}

/** The last line stands out; those above it are quiet. */
function writeCentre(drawing: Drawing, lines: readonly string[], { dark, quiet, ground }: Colors) {
  const { left, right, top, bottom } = drawing.chartArea
  const x = (left + right) / 2
  const start = (top + bottom) / 2 - ((lines.length - 1) * LINE) / 2
  lines.forEach((text, place) => {
    const isLast = place === lines.length - 1
    write(drawing.ctx, { text, x, y: start + place * LINE, color: isLast ? dark : quiet, size: isLast ? 16 : SIZE }, ground)
  })
}

function writeRing(drawing: Drawing, colors: Colors) {
  const { labels = 'inside', texts, centre } = letteredOf(drawing)
  if (centre) writeCentre(drawing, centre, colors)
  if (labels === 'beside') writeBeside(drawing, texts, colors.dark)
  if (labels !== 'inside') return
  drawing.getDatasetMeta(0).data.forEach((element, index) => {
    const label = sliceLabel(drawing, element as unknown as ArcElement, index, colors.dark)
    if (label) write(drawing.ctx, label, colors.ground)
  })
}

/** Writes the numbers onto the chart, so that nobody has to measure against an axis. */
export const valueLabels = (colors: Colors): Plugin => ({
  id: 'valueLabels',
  afterDatasetsDraw(drawing) {
    if (!drawing.options.scales?.x && !drawing.options.scales?.y) return writeRing(drawing, colors)
    labelsOver(drawing, colors.dark).forEach((label) => write(drawing.ctx, label, colors.ground))
  },
})
