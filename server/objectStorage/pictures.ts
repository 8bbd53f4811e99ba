import { type Canvas, createCanvas, type Image, loadImage } from '@napi-rs/canvas'
import { pictureSize } from '../../shell/services/media/pictureSize'
import type { FileStore, StoredObject } from './files'

type Picture = Canvas | Image

/** Four times the sheet of a large plan, and of any phone's photo. */
const MOST_PIXELS = 120_000_000

/** Reads its size before anything is unpacked: a small file can hold gigabytes, and a drawing hours of work. */
export async function loadPicture(content: Buffer): Promise<Image> {
  const size = await pictureSize(new Blob([new Uint8Array(content)]))
  if (!size || size.width * size.height > MOST_PIXELS) throw new Error('No picture, or too large a one')
  return loadImage(content)
}

/** A mark and two thumbnails of it are three. */
const MOST_STEPS = 5

function drawn(width: number, height: number, draw: (context: ReturnType<Canvas['getContext']>) => void): Canvas {
  const canvas = createCanvas(width, height)
  draw(canvas.getContext('2d'))
  return canvas
}

/** Into the box, in the picture's proportions; a smaller one stays as it is. */
function resize(picture: Picture, { w, h }: Record<string, string>): Picture {
  const scale = Math.min(1, Number(w ?? Infinity) / picture.width, Number(h ?? Infinity) / picture.height)
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  return drawn(width, height, (context) => context.drawImage(picture, 0, 0, width, height))
}

export function overlay(picture: Picture, above: Picture, opacity = 1, x = 0, y = 0): Canvas {
  return drawn(picture.width, picture.height, (context) => {
    context.drawImage(picture, 0, 0)
    context.globalAlpha = opacity
    context.drawImage(above, x, y)
  })
}

async function watermark(picture: Picture, { image = '', t, x, y }: Record<string, string>, files: FileStore) {
  const stored = await files.get(Buffer.from(image, 'base64url').toString())
  if (!stored) throw new Error('The watermark is not stored')
  return overlay(picture, await loadPicture(stored.content), Number(t ?? 100) / 100, Number(x ?? 10), Number(y ?? 10))
}

async function encoded(picture: Canvas, type: string): Promise<StoredObject> {
  return type === 'image/png'
    ? { content: picture.encodeSync('png'), type }
    : { content: picture.encodeSync('jpeg', 90), type: 'image/jpeg' }
}

/** "image/watermark,image_…,t_100,g_nw,x_0,y_0/resize,m_lfit,w_100,h_100" */
export async function processPicture(stored: StoredObject, process: string, files: FileStore): Promise<StoredObject> {
  const [kind, ...steps] = process.split('/')
  if (kind !== 'image') throw new Error(`${kind} can't be processed`)
  if (steps.length > MOST_STEPS) throw new Error('Each step takes as much memory as the picture')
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

/** One picture of both: the second lies over the first. */
export async function mergePictures(below: Buffer, above: Buffer): Promise<Buffer> {
  return (await encoded(overlay(await loadPicture(below), await loadPicture(above)), 'image/jpeg')).content
}
