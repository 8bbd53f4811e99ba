import { type ArcElement, type Chart as Drawing, type Plugin } from 'chart.js'
import { writeLabelsBesideRing } from './besideLabels'
import type { RingChart } from './chart'

const SIZE = 13
const TOUCHED = 30
const LINE = 22

/** Returns the text colour for a slice: `dark` on light colours, white on dark ones. */
function textOn(color: string, dark: string): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/[\da-f]{2}/gi) ?? []).map((part) => parseInt(part, 16))
  return 0.299 * red + 0.587 * green + 0.114 * blue > 130 ? dark : 'white'
}

interface Label {
  text: string
  x: number
  y: number
  color: string
  size?: number
  /** Draws an edge in the background colour around the text, so that it can be read over lines. */
  halo?: boolean
  /** Writes the text vertically, from bottom to top. */
  isUpright?: boolean
}

interface Colors {
  dark: string
  quiet: string
  ground: string
}

const fontOf = (size: number) => `600 ${size}px sans-serif`

function write(context: CanvasRenderingContext2D, label: Label, ground: string) {
  const { text, x, y, color, size = SIZE, halo, isUpright } = label
  context.save()
  context.translate(x, y)
  if (isUpright) context.rotate(-Math.PI / 2)
  context.font = fontOf(size)
  context.fillStyle = color
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  if (halo) {
    context.strokeStyle = ground
    context.lineWidth = 3
    context.lineJoin = 'round'
    context.strokeText(text, 0, 0)
  }
  context.fillText(text, 0, 0)
  context.restore()
}

/** Fields that `drawing.ts` adds to the data sets of the chart library. */
interface Lettered {
  /** The label of each value. */
  texts: string[]
  textColor?: string
  labels?: RingChart['labels']
  centre?: readonly string[]
}

const letteredOf = (drawing: Drawing, dataset = 0) => drawing.data.datasets[dataset] as unknown as Lettered

/**
 * The value of a slice, in larger letters while the slice is touched; null for an empty slice. The labels of thin
 * slices alternate between two distances from the centre, so that neighbours don't overlap.
 */
function sliceLabel(drawing: Drawing, element: ArcElement, index: number, dark: string): Label | null {
  const { startAngle, endAngle, innerRadius, outerRadius } = element.getProps([
    'startAngle',
    'endAngle',
    'innerRadius',
    'outerRadius',
  ])
  if (endAngle === startAngle) return null
  const text = letteredOf(drawing).texts[index] ?? ''
  const isTouched = drawing.getActiveElements().some((active) => active.index === index)
  const isThin = ((endAngle - startAngle) * (innerRadius + outerRadius)) / 2 < Math.max(SIZE, text.length * 8) + 2
  const part = isThin ? [0.75, 0.3][index % 2]! : 0.5
  const radius = innerRadius + (outerRadius - innerRadius) * part
  const angle = (startAngle + endAngle) / 2
  const place = { x: element.x + radius * Math.cos(angle), y: element.y + radius * Math.sin(angle) }
  const colors = drawing.data.datasets[0]!.backgroundColor as string[]
  const color = isThin ? dark : textOn(colors[index]!, dark)
  return { ...place, text, color, size: isTouched ? TOUCHED : SIZE, halo: isThin }
}

/** Font size in px of the labels at columns and points. */
const OVER_SIZE = 14
/** In px: the distance between a value and its label. */
const OVER = 7
const GAP = 1
/** The width of a point in px. */
const POINT = 8

interface Box {
  x: number
  y: number
  width: number
  height: number
}

const meet = (one: Box, other: Box) =>
  Math.abs(one.x - other.x) < (one.width + other.width) / 2 + GAP &&
  Math.abs(one.y - other.y) < (one.height + other.height) / 2 + GAP

/** Moves a box up until it overlaps none of the others. */
function over(box: Box, taken: readonly Box[]): Box {
  const inTheWay = taken.filter((other) => meet(box, other)).map(({ y, height }) => y - height / 2)
  return inTheWay.length ? over({ ...box, y: Math.min(...inTheWay) - box.height / 2 - 2 * GAP }, taken) : box
}

interface Value {
  text: string
  color: string
  isPoint: boolean
  x: number
  y: number
  /** The vertical position of the column's lower end. */
  base: number
}

const valuesOf = (drawing: Drawing, dark: string): Value[] =>
  drawing.data.datasets.flatMap(({ type }, dataset) => {
    const { texts, textColor: color = dark } = letteredOf(drawing, dataset)
    return drawing.getDatasetMeta(dataset).data.flatMap((element, index) => {
      const { x, y, base } = element.getProps(['x', 'y', 'base'], true) as Record<'x' | 'y' | 'base', number>
      return texts[index] ? [{ text: texts[index], color, isPoint: type === 'line', x, y, base }] : []
    })
  })

/** The smallest horizontal distance between two values. */
function roomOf(values: readonly Value[]): number {
  const places = [...new Set(values.map(({ x }) => x))].sort((one, other) => one - other)
  return Math.min(...places.slice(1).map((place, index) => place - places[index]!))
}

/**
 * Places each label above its value, vertically if they don't fit side by side. The labels of points come first. A
 * label that would overlap another one moves below its point, into its column or further up.
 */
function labelsOver(drawing: Drawing, dark: string): Label[] {
  drawing.ctx.font = fontOf(OVER_SIZE)
  const values = valuesOf(drawing, dark)
  const taken: Box[] = values
    .filter(({ isPoint }) => isPoint)
    .map(({ x, y }) => ({ x, y, width: POINT, height: POINT }))
  return [true, false].flatMap((isPoint) => {
    const alike = values.filter((value) => value.isPoint === isPoint).sort((one, other) => one.y - other.y)
    const widthOf = ({ text }: Value) => drawing.ctx.measureText(text).width
    const isUpright = Math.max(...alike.map(widthOf)) + GAP > roomOf(alike)
    return alike.map((value) => {
      const { text, color, x, y, base } = value
      const [width, height] = isUpright ? [OVER_SIZE, widthOf(value)] : [widthOf(value), OVER_SIZE]
      const away = OVER + height / 2
      const foot = isPoint ? drawing.chartArea.bottom : base
      const below = [y + away, ...(isPoint ? [] : [base - away])].filter((at) => at + height / 2 < foot)
      const places = [y - away, ...below].map((at): Box => ({ x, y: at, width, height }))
      const box = places.find((place) => !taken.some((other) => meet(place, other))) ?? over(places[0]!, taken)
      taken.push(box)
      return { text, x, y: box.y, color, size: OVER_SIZE, halo: true, isUpright }
    })
  })
}

/** Writes lines of text into the middle of a ring, and emphasises the last one. */
function writeCentre(drawing: Drawing, lines: readonly string[], { dark, quiet, ground }: Colors) {
  const { left, right, top, bottom } = drawing.chartArea
  const x = (left + right) / 2
  const start = (top + bottom) / 2 - ((lines.length - 1) * LINE) / 2
  lines.forEach((text, place) => {
    const isLast = place === lines.length - 1
    write(
      drawing.ctx,
      { text, x, y: start + place * LINE, color: isLast ? dark : quiet, size: isLast ? 14 : SIZE },
      ground,
    )
  })
}

function writeRing(drawing: Drawing, colors: Colors) {
  const { labels = 'inside', texts, centre } = letteredOf(drawing)
  if (centre) writeCentre(drawing, centre, colors)
  if (labels === 'beside') writeLabelsBesideRing(drawing, texts, colors.dark)
  if (labels !== 'inside') return
  drawing.getDatasetMeta(0).data.forEach((element, index) => {
    const label = sliceLabel(drawing, element as unknown as ArcElement, index, colors.dark)
    if (label) write(drawing.ctx, label, colors.ground)
  })
}

/** Writes the labels of values and slices onto the chart. */
export const createValueLabelPlugin = (colors: Colors): Plugin => ({
  id: 'valueLabels',
  afterDatasetsDraw(drawing) {
    if (!drawing.options.scales?.x && !drawing.options.scales?.y) return writeRing(drawing, colors)
    labelsOver(drawing, colors.dark).forEach((label) => write(drawing.ctx, label, colors.ground))
  },
})
