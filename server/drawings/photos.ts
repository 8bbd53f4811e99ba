/*
 * Draws a JPEG photo of a building site from its address alone. The number in the address decides
 * the format and seeds the random numbers. The wall is painted first and the subject over it, both
 * drawing on the same random sequence. The order of the random calls is therefore part of each
 * picture: one call more or less changes everything drawn after it.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas'

/** Sample photos are drawn when they are first requested, e.g. "UploadFiles/photos/crack-12.jpg". */
const folder = 'UploadFiles/photos/'

export type PhotoSubject = 'crack' | 'leak' | 'rebar' | 'opening' | 'mended'

export const sitePhotoAddress = (subject: PhotoSubject, number: number) => `${folder}${subject}-${number}.jpg`

/** Most photos are upright, every fourth is wide, as phones take them. */
const sizeOf = (number: number): [width: number, height: number] => (number % 4 === 3 ? [1280, 960] : [960, 1280])

type Random = () => number

/** Random numbers from 0 to 1. They are the same whenever a photo is drawn again. */
function randomOf(seed: number): Random {
  // The 17 keeps photo 0 from starting at zero, where the sequence would stay for ever. Photo 12
  // starts at 12 * 7919 + 17 = 95045, and its first number is 292949901 / 2147483647, about 0.136.
  let state = seed * 7919 + 17
  return () => (state = (state * 48271) % 2147483647) / 2147483647
}

function drawWall(context: SKRSContext2D, random: Random): void {
  const { width, height } = context.canvas
  const light = context.createLinearGradient(0, 0, width, height)
  // The tone lies between 150 and 189, so the colours below stay between 95 and 219, within the
  // range of `rgb`.
  const tone = 150 + Math.floor(random() * 40)
  light.addColorStop(0, `rgb(${tone + 30}, ${tone + 26}, ${tone + 18})`)
  light.addColorStop(1, `rgb(${tone - 50}, ${tone - 52}, ${tone - 55})`)
  context.fillStyle = light
  context.fillRect(0, 0, width, height)
  for (let spot = 0; spot < 1000; spot++) {
    context.fillStyle = random() < 0.5 ? 'rgba(255, 255, 255, .08)' : 'rgba(0, 0, 0, .08)'
    context.fillRect(random() * width, random() * height, 3 + random() * 14, 3 + random() * 9)
  }
}

/**
 * Strokes a jagged line from the top edge to the bottom in the colour and width the caller has
 * set. With a wildness of 60 a step goes between 21 to the left and 39 to the right, so the line
 * drifts to the right. Each step also goes down by at least 12, which ends the loop.
 */
function drawLine(context: SKRSContext2D, random: Random, wildness: number): void {
  const { width, height } = context.canvas
  let [x, y] = [width * (0.2 + random() * 0.2), 0]
  context.beginPath()
  context.moveTo(x, y)
  while (y < height) context.lineTo((x += (random() - 0.35) * wildness), (y += 12 + random() * 30))
  context.stroke()
}

const subjects: Record<PhotoSubject, (context: SKRSContext2D, random: Random) => void> = {
  crack(context, random) {
    Object.assign(context, { strokeStyle: '#2b2825', lineWidth: 5 })
    drawLine(context, random, 60)
    context.lineWidth = 2
    drawLine(context, random, 90)
  },
  leak(context, random) {
    const { width, height } = context.canvas
    for (let drip = 0; drip < 26; drip++) {
      const x = width * (0.25 + random() * 0.5)
      // Below its end the gradient stays transparent, so the rectangle may reach past the bottom
      // edge while the stain fades out between 300 and 900.
      const stain = context.createLinearGradient(0, 80, 0, 300 + random() * 600)
      stain.addColorStop(0, 'rgba(58, 46, 30, .55)')
      stain.addColorStop(1, 'rgba(58, 46, 30, 0)')
      context.fillStyle = stain
      context.fillRect(x, 80, 20 + random() * 70, height)
    }
  },
  rebar(context, random) {
    const { width, height } = context.canvas
    Object.assign(context, { strokeStyle: '#6b3f26', lineWidth: 16 })
    for (let bar = 0; bar < 10; bar++) {
      const [x, y] = [bar * 170 + random() * 50, bar * 130 + random() * 40]
      // A rectangle without width is stroked as a single line. It starts and ends 20 outside the
      // picture, so that no bar end shows.
      context.strokeRect(x, -20, 0, height + 40)
      context.strokeRect(-20, y, width + 40, 0)
    }
  },
  // Takes no random numbers: all openings look alike, apart from the wall, and the shares of width
  // and height fit both formats.
  opening(context) {
    const { width, height } = context.canvas
    context.fillStyle = '#14151a'
    context.fillRect(width * 0.3, height * 0.35, width * 0.4, height * 0.45)
    Object.assign(context, { strokeStyle: '#d8a020', lineWidth: 14 })
    context.strokeRect(width * 0.24, height * 0.3, width * 0.2, 0)
  },
  mended(context) {
    const { width, height } = context.canvas
    context.fillStyle = 'rgba(232, 230, 224, .75)'
    context.fillRect(width * 0.18, height * 0.12, width * 0.6, height * 0.75)
  },
}

/** Draws the photo with the address `key`; null for all other addresses. */
export async function drawPhoto(key: string): Promise<Buffer | null> {
  // The pattern lists the keys of `subjects`, which makes the cast below hold. A new subject must
  // be added here, too.
  const [, subject, number] = /^UploadFiles\/photos\/(crack|leak|rebar|opening|mended)-(\d+)\.jpg$/.exec(key) ?? []
  if (!subject) return null
  const canvas = createCanvas(...sizeOf(Number(number)))
  const context = canvas.getContext('2d')
  const random = randomOf(Number(number))
  drawWall(context, random)
  subjects[subject as PhotoSubject](context, random)
  return canvas.encodeSync('jpeg', 80)
}
