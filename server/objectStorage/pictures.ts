import { type Canvas, createCanvas, type Image, loadImage } from '@napi-rs/canvas'
import { readPictureSize } from '../../shell/services/media/pictureSize'
import type { FileStore, StoredObject } from './files'

type Picture = Canvas | Image

/** The largest picture that is processed: four times a large plan or a phone's photo. */
const MAX_PIXELS = 120_000_000

/**
 * Decodes a picture. Throws if it isn't made of pixels or has too many. Checks that first: a small file can unpack to
 * gigabytes.
 */
export async function loadPicture(content: Buffer): Promise<Image> {
  const size = await readPictureSize(new Blob([new Uint8Array(content)]))
  if (!size || size.width * size.height > MAX_PIXELS) throw new Error('No picture, or too large a one')
  return loadImage(content)
}

/** Processing steps that an address may name. Phones use three at most: a watermark and two thumbnails. */
const MAX_STEPS = 5

function drawn(width: number, height: number, draw: (context: ReturnType<Canvas['getContext']>) => void): Canvas {
  const canvas = createCanvas(width, height)
  draw(canvas.getContext('2d'))
  return canvas
}

/** Shrinks a picture until it fits into `w` × `h`, and keeps its proportions. A smaller one isn't enlarged. */
function resize(picture: Picture, { w, h }: Record<string, string>): Picture {
  const scale = Math.min(1, Number(w ?? Infinity) / picture.width, Number(h ?? Infinity) / picture.height)
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  return drawn(width, height, (context) => context.drawImage(picture, 0, 0, width, height))
}

export function overlayPicture(picture: Picture, above: Picture, opacity = 1, x = 0, y = 0): Canvas {
  return drawn(picture.width, picture.height, (context) => {
    context.drawImage(picture, 0, 0)
    context.globalAlpha = opacity
    context.drawImage(above, x, y)
  })
}

async function watermark(picture: Picture, { image = '', t, x, y }: Record<string, string>, files: FileStore) {
  const stored = await files.get(Buffer.from(image, 'base64url').toString())
  if (!stored) throw new Error('The watermark is not stored')
  return overlayPicture(
    picture,
    await loadPicture(stored.content),
    Number(t ?? 100) / 100,
    Number(x ?? 10),
    Number(y ?? 10),
  )
}

async function encoded(picture: Canvas, type: string): Promise<StoredObject> {
  return type === 'image/png'
    ? { content: picture.encodeSync('png'), type }
    : { content: picture.encodeSync('jpeg', 90), type: 'image/jpeg' }
}

/**
 * Processes a picture in the steps that `process` names, e.g.
 * "image/watermark,image_…,t_100,g_nw,x_0,y_0/resize,m_lfit,w_100,h_100".
 */
export async function processPicture(stored: StoredObject, process: string, files: FileStore): Promise<StoredObject> {
  const [kind, ...steps] = process.split('/')
  if (kind !== 'image') throw new Error(`${kind} can't be processed`)
  if (steps.length > MAX_STEPS) throw new Error('Each step takes as much memory as the picture')
  let picture: Picture = await loadPicture(stored.content)
  for (const step of steps) {
    const [name, ...settings] = step.split(',')
    const options = Object.fromEntries(settings.map((text) => /^([^_]*)_(.*)$/.exec(text)?.slice(1) ?? [text, '']))
    if (name === 'resize') picture = resize(picture, options)
    else if (name === 'watermark') picture = await watermark(picture, options, files)
    else throw new Error(`${name} is no step`)
  }
  return encoded(resize(picture, {}) as Canvas, stored.type)
}

/** Draws the second picture over the first, and returns the result as a JPEG file. */
export async function mergePictures(below: Buffer, above: Buffer): Promise<Buffer> {
  return (await encoded(overlayPicture(await loadPicture(below), await loadPicture(above)), 'image/jpeg')).content
}
