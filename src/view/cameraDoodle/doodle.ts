/** A position in the photo, in pixels of the photo. */
export interface PhotoPosition {
  x: number
  y: number
}

export interface DoodleStroke {
  color: string
  points: readonly PhotoPosition[]
}

export interface DoodleLabel extends PhotoPosition {
  text: string
  color: string
}

/** What is drawn over the photo. Every change creates a new object, which makes the canvas repaint. */
export interface Doodle {
  strokes: readonly DoodleStroke[]
  /** In the order of drawing: later labels cover earlier ones. */
  labels: readonly DoodleLabel[]
  /** The user has wiped everything, including the drawing that was saved earlier. */
  isWiped: boolean
}

export const DOODLE_COLORS = ['#F9F9F9', '#2B2B2B', '#ff0000', '#ffff00', '#FFC300', '#07C160', '#10AEFF', '#6467F0']

const FAMILY = '微软雅黑,Arial, Helvetica, sans-serif'
/** The pen's width. This and the next two values are in px of the screen. */
const PEN = 3
const SIDE = 30
const PADDING = 5

export interface DoodleCanvas {
  context: CanvasRenderingContext2D
  /** How many pixels of the photo lie on one px of the screen. */
  scale: number
}

const fontSize = ({ context }: DoodleCanvas) => 0.08 * context.canvas.width

/** Splits a line into the parts between which it may be wrapped. Latin letters and digits in a row stay together. */
const wordsOf = (line: string) => line.match(/[a-z\d]+|\s+|[^a-z\d\s]/giu) ?? []

interface LineLength {
  /** A line that is wider than this is full: the next word begins a new line. */
  usual: number
  /** A word begins a new line if it would make the present one wider than this. */
  most: number
}

export function wrapLabelText(text: string, widthOf: (line: string) => number, { usual, most }: LineLength): string[] {
  return text.split('\n').flatMap((paragraph) => {
    const lines = ['']
    for (const word of wordsOf(paragraph)) {
      const line = lines.at(-1)!
      const isFull = line && (widthOf(line) > usual || widthOf(line + word) > most)
      if (isFull) lines.push(word)
      else lines[lines.length - 1] = line + word
    }
    return lines
  })
}

/**
 * Wraps and measures a label. Its first line is centred on the label's position, and the others begin at the same left
 * edge.
 */
function setLabel(paper: DoodleCanvas, { text }: DoodleLabel) {
  const { context, scale } = paper
  context.font = `${fontSize(paper)}px ${FAMILY}`
  const widthOf = (line: string) => context.measureText(line).width
  const { width } = context.canvas
  const lines = wrapLabelText(text, widthOf, { usual: width - 2 * SIDE * scale, most: width })
  return { lines, half: widthOf(lines[0]!) / 2, width: Math.max(...lines.map(widthOf)) }
}

/** The frame around a label. A touch inside it grabs the label. */
function frameOf(paper: DoodleCanvas, label: DoodleLabel) {
  const { lines, half, width } = setLabel(paper, label)
  const padding = PADDING * paper.scale
  const size = fontSize(paper)
  return {
    x: label.x - half - padding,
    y: label.y - size,
    width: width + 2 * padding,
    height: size * lines.length + 2 * padding,
  }
}

/** Finds the uppermost label at the position. */
export function findDoodleLabelAt(
  paper: DoodleCanvas,
  labels: readonly DoodleLabel[],
  { x, y }: PhotoPosition,
): DoodleLabel | undefined {
  return labels.findLast((label) => {
    const frame = frameOf(paper, label)
    return label.text && x > frame.x && x < frame.x + frame.width && y > frame.y && y < frame.y + frame.height
  })
}

export function drawDoodleStroke({ context, scale }: DoodleCanvas, { color, points }: DoodleStroke) {
  const [first, ...others] = points
  if (!first) return
  Object.assign(context, { strokeStyle: color, lineWidth: PEN * scale, lineCap: 'round', lineJoin: 'round' })
  context.beginPath()
  context.moveTo(first.x, first.y)
  for (const { x, y } of others) context.lineTo(x, y)
  context.stroke()
}

function drawLabel(paper: DoodleCanvas, label: DoodleLabel, isGrabbed: boolean) {
  const { context, scale } = paper
  const { lines, half } = setLabel(paper, label)
  Object.assign(context, { fillStyle: label.color, textAlign: 'left', textBaseline: 'alphabetic' })
  lines.forEach((line, index) => context.fillText(line, label.x - half, label.y + index * fontSize(paper)))
  if (!isGrabbed) return
  const frame = frameOf(paper, label)
  Object.assign(context, { strokeStyle: '#eee', lineWidth: scale })
  context.strokeRect(frame.x, frame.y, frame.width, frame.height)
}

/** Clears the canvas, then draws the strokes and labels over the drawing that was saved earlier. */
export function drawDoodle(
  paper: DoodleCanvas,
  doodle: Doodle,
  earlier: CanvasImageSource | null,
  grabbed?: DoodleLabel,
) {
  const { context } = paper
  const { width, height } = context.canvas
  context.clearRect(0, 0, width, height)
  if (earlier && !doodle.isWiped) context.drawImage(earlier, 0, 0, width, height)
  for (const stroke of doodle.strokes) drawDoodleStroke(paper, stroke)
  for (const label of doodle.labels) drawLabel(paper, label, label === grabbed)
}
