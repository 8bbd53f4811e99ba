/*
 * Draws plans as PNG pictures from their address. The address functions write the kind of plan and
 * its numbers into the name; `drawPlan` reads them back, paints the sheet white, sets the pen and
 * passes on to the drawing of that kind. Those drawings set no colour, line width or font
 * themselves, so they depend on this preparation.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas'

/**
 * Plans are drawn when they are first requested, e.g. "UploadFiles/plans/floor-2x3.png" for two units of three rooms.
 */
const folder = 'UploadFiles/plans/'

/**
 * `drawPlan` reads one digit for the units and at most two for the rooms, so larger numbers give
 * an address without a plan. Zero units count as one.
 */
export const floorPlanAddress = (units: number, rooms: number) => `${folder}floor-${Math.max(1, units)}x${rooms}.png`
/**
 * With zero rooms `drawFloor` draws the outline alone.
 */
export const basementPlanAddress = `${folder}floor-1x0.png`
/**
 * Kinds repeat after four: 0 and 4 both give "home-1".
 */
export const homePlanAddress = (kind: number) => `${folder}home-${(kind % 4) + 1}.png`
export const sitePlanAddress = (kind: number) => `${folder}site-${kind}.png`

const width = 1600
const height = 1000
const margin = 60

function room(context: SKRSContext2D, x: number, y: number, w: number, h: number, label = ''): void {
  context.strokeRect(x, y, w, h)
  context.fillText(label, x + w / 2, y + h / 2)
  // A door in the wall, with the quarter circle of its swing.
  context.clearRect(x + w * 0.1, y + h - 6, 50, 12)
  // Without a new path, the arcs of earlier doors would be stroked again and joined to this one.
  context.beginPath()
  context.arc(x + w * 0.1, y + h, 50, -Math.PI / 2, 0)
  context.stroke()
}

/** Draws the homes of a floor on both sides of a corridor. */
function drawFloor(context: SKRSContext2D, units: number, rooms: number): void {
  context.strokeRect(margin, margin, width - 2 * margin, height - 2 * margin)
  const count = units * rooms
  // With an odd count the upper row gets one more: five homes make three above and two below, each
  // row sharing the full width of 1480.
  const above = Math.ceil(count / 2)
  // Two rows of 42% leave 16% of the height, about 141, for the corridor.
  const depth = (height - 2 * margin) * 0.42
  for (let index = 0; index < count; index++) {
    const row = index < above ? 0 : 1
    const wide = (width - 2 * margin) / (row ? count - above : above)
    const place = row ? index - above : index
    room(
      context,
      margin + place * wide,
      row ? height - margin - depth : margin,
      wide,
      depth,
      String(index + 1).padStart(2, '0'),
    )
  }
}

function drawHome(context: SKRSContext2D, kind: number): void {
  const wide = (width - 2 * margin) / 3
  // Kinds 1 to 4 give the upper rooms 40% to 55% of the height.
  const split = 0.35 + kind * 0.05
  const high = height - 2 * margin
  for (let column = 0; column < 3; column++) {
    room(context, margin + column * wide, margin, wide, high * split)
    room(context, margin + column * wide, margin + high * split, wide, high * (1 - split))
  }
}

function drawSite(context: SKRSContext2D, kind: number): void {
  for (let index = 0; index < 6; index++) {
    // Six blocks in two rows of three: x is 140, 620 or 1100, y is 150 or 570. The widest block,
    // 372 for kind 9, still fits the spacing of 480.
    const x = margin + 80 + (index % 3) * 480
    const y = margin + 90 + Math.floor(index / 3) * 420
    context.strokeRect(x, y, 300 + kind * 8, 170)
    context.fillText(`${index + 1}#`, x + 150, y + 90)
  }
  // Set after the blocks, so that only the boundary is dashed.
  context.setLineDash([20, 12])
  context.strokeRect(margin, margin, width - 2 * margin, height - 2 * margin)
}

/** Draws the plan with the address `key`; null for all other addresses. */
export async function drawPlan(key: string): Promise<Buffer | null> {
  const [, name, first, second] = /^UploadFiles\/plans\/(floor|home|site)-(\d)(?:x(\d\d?))?\.png$/.exec(key) ?? []
  if (!name) return null
  const canvas = createCanvas(width, height)
  const context = canvas.getContext('2d')
  // A new canvas is transparent, and PNG would keep it so.
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, width, height)
  Object.assign(context, {
    fillStyle: '#303030',
    strokeStyle: '#303030',
    lineWidth: 6,
    font: '40px sans-serif',
    textAlign: 'center',
  })
  if (name === 'floor') drawFloor(context, Number(first), Number(second))
  else if (name === 'home') drawHome(context, Number(first))
  else drawSite(context, Number(first))
  return canvas.encodeSync('png')
}
