import type { Files } from '../../types'
import { pictureSizeForWidth, type PictureSize, placeStampLines } from './measures'
import { pictureFitsInMemory, readPictureSize } from './pictureSize'
import type { PictureVersion, Stamp, StoredPicture } from './types'

type Canvas = OffscreenCanvas | HTMLCanvasElement
type Context = OffscreenCanvasRenderingContext2D | CanvasRenderingContext2D

const DEFAULT_QUALITY = 80
/** Width of the white outline, as a fraction of the font size. It keeps a stamp readable on a red wall. */
const OUTLINE = 0.14

/** Files under these paths may come from a server: the size of such a picture is checked. */
const FETCHED = /^_downloads\//
/** With so many pixels, pictures are drawn one after another: the phone has no memory for two. */
const PIXELS_LARGE = 30_000_000
const UNREADABLE = '图片已损坏或格式不受支持'

/** The message is for the user, the name for the caller. */
function failure(name: string, message: string, cause?: unknown): Error {
  return Object.assign(new Error(message, { cause }), { name })
}

const outOfMemory = () => failure('NotReadableError', '手机内存不足，无法处理图片')

/** Overwrites the mark of the picture's EXIF data, so that the browser doesn't turn the picture upright. */
async function unturned(picture: Blob): Promise<Blob> {
  const beginning = new TextDecoder('latin1').decode(await picture.slice(0, 65_536).arrayBuffer())
  const place = beginning.indexOf('Exif\0\0')
  return place < 0
    ? picture
    : new Blob([picture.slice(0, place), 'none', picture.slice(place + 4)], { type: picture.type })
}

async function turned(picture: ImageBitmap, degrees: number): Promise<ImageBitmap> {
  const { width, height } = picture
  const [canvas, context] = createCanvas(degrees % 180 ? { width: height, height: width } : { width, height })
  context.translate(canvas.width / 2, canvas.height / 2)
  context.rotate((degrees * Math.PI) / 180)
  context.drawImage(picture, -width / 2, -height / 2)
  picture.close()
  return createImageBitmap(canvas)
}

/** Decodes a picture upright. Older browsers do so by themselves, and don't accept the option. */
const upright = (picture: Blob) =>
  createImageBitmap(picture, { imageOrientation: 'from-image' }).catch((error: unknown) => {
    if (error instanceof TypeError) return createImageBitmap(picture)
    throw error
  })

/**
 * The number of pixels of a picture under a `FETCHED` path; throws when it is too large. Other pictures aren't checked,
 * and count as 0.
 */
async function pixelsOf(layer: string | Blob, picture: Blob): Promise<number> {
  if (typeof layer !== 'string' || !FETCHED.test(layer)) return 0
  const size = await readPictureSize(picture)
  if (!size) throw failure('EncodingError', UNREADABLE)
  if (!pictureFitsInMemory(size)) throw failure('TooLargeError', '图片太大，手机无法处理')
  return size.width * size.height
}

async function read(layer: string | Blob, files: Files) {
  const picture = typeof layer === 'string' ? await files.read(layer) : layer
  if (!picture) throw failure('NotFoundError', '图片已不在手机上')
  return { picture, pixels: await pixelsOf(layer, picture) }
}

async function decode(picture: Blob, rotate?: number): Promise<ImageBitmap> {
  try {
    if (rotate === undefined) return await upright(picture)
    return await turned(await createImageBitmap(await unturned(picture)), rotate)
  } catch (error) {
    throw failure('EncodingError', UNREADABLE, error)
  }
}

function createCanvas({ width, height }: PictureSize): [Canvas, Context] {
  const canvas =
    typeof OffscreenCanvas === 'undefined'
      ? Object.assign(document.createElement('canvas'), { width, height })
      : new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d', { willReadFrequently: true }) as Context | null
  if (!context) throw outOfMemory()
  return [canvas, context]
}

async function encode(canvas: Canvas, type: string, quality: number): Promise<Blob> {
  const blob = await ('convertToBlob' in canvas
    ? // Replaces the browser's error: by its name, callers would take the picture for broken and give it up.
      canvas.convertToBlob({ type, quality }).catch(() => null)
    : new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality)))
  if (!blob) throw outOfMemory()
  return blob
}

function drawStamp(context: Context, stamp: Stamp, size: PictureSize) {
  context.font = `${stamp.size * size.width}px ${stamp.family}`
  context.fillStyle = stamp.color
  context.textAlign = 'right'
  context.textBaseline = 'alphabetic'
  context.strokeStyle = '#fff'
  context.lineWidth = OUTLINE * stamp.size * size.width
  context.lineJoin = 'round'
  const lines = placeStampLines(stamp, size)
  for (const { text, x, y } of lines) context.strokeText(text, x, y)
  for (const { text, x, y } of lines) context.fillText(text, x, y)
}

/**
 * Halves the picture until it is less than twice as wide as wanted. Unlike one large step, this averages all pixels,
 * and it takes a third of the time of the browser's fine smoothing.
 */
function halve(picture: ImageBitmap, width: number): ImageBitmap | Canvas {
  let smaller: ImageBitmap | Canvas = picture
  while (smaller.width >= 2 * width) {
    const size = { width: Math.floor(smaller.width / 2), height: Math.max(1, Math.floor(smaller.height / 2)) }
    const [canvas, context] = createCanvas(size)
    context.drawImage(smaller, 0, 0, size.width, size.height)
    smaller = canvas
  }
  return smaller
}

/** Makes the pixels transparent that are the same on the canvas and in the picture. */
function keepChanges(context: Context, picture: ImageBitmap, { width, height }: PictureSize) {
  const [, below] = createCanvas({ width, height })
  below.drawImage(picture, 0, 0, width, height)
  const same = new Uint32Array(below.getImageData(0, 0, width, height).data.buffer)
  const content = context.getImageData(0, 0, width, height)
  const pixels = new Uint32Array(content.data.buffer)
  for (let index = 0; index < pixels.length; index++) if (pixels[index] === same[index]) pixels[index] = 0
  context.putImageData(content, 0, 0)
}

const typeOf = (path: string) =>
  /\.png$/i.test(path) ? 'image/png' : /\.webp$/i.test(path) ? 'image/webp' : 'image/jpeg'

async function drawVersion(pictures: ImageBitmap[], version: PictureVersion): Promise<[PictureSize, Blob]> {
  const [first] = pictures
  const size = pictureSizeForWidth(first!, version.width)
  const scale = size.width / first!.width
  const [canvas, context] = createCanvas(size)
  const type = typeOf(version.path)
  if (type === 'image/jpeg') {
    context.fillStyle = '#fff'
    context.fillRect(0, 0, size.width, size.height)
  }
  for (const picture of version.stampOnly ? [] : pictures) {
    const [width, height] = [picture.width * scale, picture.height * scale]
    context.drawImage(halve(picture, width), 0, 0, width, height)
  }
  if (version.changesOnly) keepChanges(context, first!, size)
  if (version.stamp) drawStamp(context, version.stamp, size)
  return [size, await encode(canvas, type, (version.quality ?? DEFAULT_QUALITY) / 100)]
}

async function draw(
  files: Files,
  layers: readonly Blob[],
  versions: readonly PictureVersion[],
): Promise<StoredPicture[]> {
  const pictures: ImageBitmap[] = []
  try {
    for (const layer of layers) pictures.push(await decode(layer, versions[0]?.rotate))
    const stored: StoredPicture[] = []
    for (const version of versions) {
      const [size, picture] = await drawVersion(pictures, version)
      await files.write(version.path, picture)
      stored.push({ path: version.path, ...size, size: picture.size })
    }
    return stored
  } finally {
    for (const picture of pictures) picture.close()
  }
}

let lastLarge: Promise<unknown> = Promise.resolve()

export async function composePictures(
  files: Files,
  layers: readonly (string | Blob)[],
  versions: readonly PictureVersion[],
): Promise<StoredPicture[]> {
  const contents = await Promise.all(layers.map((layer) => read(layer, files)))
  const work = () =>
    draw(
      files,
      contents.map(({ picture }) => picture),
      versions,
    )
  if (contents.every(({ pixels }) => pixels < PIXELS_LARGE)) return work()
  const drawing = lastLarge.then(work)
  lastLarge = drawing.catch(() => undefined)
  return drawing
}
