import type { SKRSContext2D } from '@napi-rs/canvas'

/** Where a camera looks, in steps from its far left, its top and its widest picture. */
export interface CameraView {
  pan: number
  tilt: number
  zoom: number
}

/** The largest value of each field of a view; the smallest is 0. */
export const maxCameraView: CameraView = { pan: 2, tilt: 1, zoom: 1 }

/** The length of the film in seconds. It is played again and again, so every movement must end as it began. */
export const FILM_SECONDS = 2

const site = { width: 1600, height: 760 }
const closeness = [1, 1.7]

/** A sine wave for movements. It ends as it began, so that the film can repeat without a jump. */
const swing = (time: number, shift = 0) => Math.sin((time / FILM_SECONDS + shift) * 2 * Math.PI)

function drawBuilding(context: SKRSContext2D, left: number, floors: number): void {
  const top = 560 - floors * 62
  for (let floor = 0; floor < floors; floor++) {
    const y = top + floor * 62
    context.fillStyle = '#6f7378'
    context.fillRect(left, y, 300, 62)
    context.fillStyle = '#c3c0b8'
    context.fillRect(left - 8, y, 316, 12)
    for (let column = 0; column < 5; column++) context.fillRect(left + column * 70, y, 16, 62)
  }
  context.fillStyle = '#2f8f5b'
  context.fillRect(left + 190, top + 40, 122, floors * 62 - 40)
  context.strokeStyle = '#e3e6e8'
  context.lineWidth = 3
  for (let pole = 0; pole <= 4; pole++) context.strokeRect(left + 190 + pole * 30.5, top + 20, 0, 540 - top)
}

function drawCrane(context: SKRSContext2D, x: number, time: number): void {
  context.strokeStyle = '#d99a1c'
  context.lineWidth = 12
  context.strokeRect(x, 90, 0, 470)
  context.strokeRect(x - 130, 110, 520, 0)
  context.lineWidth = 3
  context.strokeRect(x + 260, 110, 0, 150)
  context.fillStyle = '#8a3b24'
  context.fillRect(x + 215 + swing(time) * 5, 260, 90, 16)
  context.fillStyle = time % FILM_SECONDS < FILM_SECONDS / 2 ? '#ff2f1c' : '#7a1d14'
  context.fillRect(x - 9, 70, 18, 18)
}

function drawMixer(context: SKRSContext2D, x: number, time: number): void {
  context.fillStyle = '#f2f4f5'
  context.fillRect(x, 590, 60, 70)
  context.fillStyle = '#2d3339'
  context.fillRect(x, 655, 230, 14)
  for (const wheel of [34, 150, 200]) {
    context.beginPath()
    context.arc(x + wheel, 676, 19, 0, 7)
    context.fill()
  }
  context.save()
  context.beginPath()
  context.ellipse(x + 145, 612, 78, 42, -0.15, 0, 7)
  context.clip()
  for (let stripe = -2; stripe < 8; stripe++) {
    context.fillStyle = stripe % 2 ? '#e07b1f' : '#f5f1e8'
    context.fillRect(x + 50 + (stripe + (time / FILM_SECONDS) * 2) * 28, 560, 28, 110)
  }
  context.restore()
}

function drawWorker(context: SKRSContext2D, x: number, y: number, time: number): void {
  const arm = 10 + swing(time * 2, x) * 9
  context.fillStyle = '#2b4a78'
  context.fillRect(x - 7, y + 26, 14, 30)
  context.fillStyle = '#ff7a1a'
  context.fillRect(x - 9, y + 6, 18, 24)
  context.fillRect(x + 6, y + arm, 18, 6)
  context.fillStyle = '#ffd21f'
  context.fillRect(x - 8, y - 8, 16, 12)
}

function drawSite(context: SKRSContext2D, time: number): void {
  const sky = context.createLinearGradient(0, 0, 0, 560)
  sky.addColorStop(0, '#8fb9dc')
  sky.addColorStop(1, '#e6eef3')
  context.fillStyle = sky
  context.fillRect(0, 0, site.width, 560)
  context.fillStyle = '#b7c6d1'
  for (let house = 0; house < 14; house++) context.fillRect(house * 120, 380 - ((house * 53) % 110), 92, 300)
  context.fillStyle = '#a58c6b'
  context.fillRect(0, 560, site.width, 200)
  drawBuilding(context, 90, 6)
  drawBuilding(context, 690, 4)
  drawBuilding(context, 1240, 7)
  drawCrane(context, 520, time)
  drawMixer(context, 420, time)
  drawMixer(context, 1080, time + FILM_SECONDS / 2)
  for (const [x, y] of [
    [150, 590],
    [330, 620],
    [760, 600],
    [900, 640],
    [1400, 600],
  ] as const)
    drawWorker(context, x, y, time)
  for (let post = 0; post < 40; post++) {
    context.fillStyle = post % 2 ? '#f4f4f4' : '#d8321f'
    context.fillRect(post * 40, 722, 40, 14)
  }
}

/** Draws a building site as a camera sees it. `time`: seconds since the start of the film. */
export function drawScene(context: SKRSContext2D, { pan, tilt, zoom }: CameraView, time: number): void {
  const { width, height } = context.canvas
  const wide = 960
  const scale = (width / wide) * closeness[zoom]!
  const middle = {
    x: wide / 2 + (pan / maxCameraView.pan) * (site.width - wide),
    y: 270 + (tilt / maxCameraView.tilt) * (site.height - 540),
  }
  context.setTransform(scale, 0, 0, scale, width / 2 - middle.x * scale, height / 2 - middle.y * scale)
  drawSite(context, time)
  context.resetTransform()
}
