import type { Files } from '../../types'
import { fitWidth, type Size, stampLines } from './measures'
import type { PictureVersion, Stamp, StoredPicture } from './types'

type Canvas = OffscreenCanvas | HTMLCanvasElement
type Context = OffscreenCanvasRenderingContext2D | CanvasRenderingContext2D

const DEFAULT_QUALITY = 80

/** An error whose message tells the user what happened; the name tells the caller. */
function failure(name: string, message: string, cause?: unknown): Error {
  return Object.assign(new Error(message, { cause }), { name })
}

async function decode(layer: string | Blob, files: Files): Promise<ImageBitmap> {
  const blob = typeof layer === 'string' ? await files.read(layer) : layer
  if (!blob) throw failure('NotFoundError', '图片已不在手机上')
  try {
    return await createImageBitmap(blob, { imageOrientation: 'from-image' })
  } catch (error) {
    throw failure('EncodingError', '图片已损坏或格式不受支持', error)
  }
}

function createCanvas({ width, height }: Size): [Canvas, Context] {
  const canvas = typeof OffscreenCanvas === 'undefined'
    ? Object.assign(document.createElement('canvas'), { width, height })
    : new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d', { willReadFrequently: true }) as Context | null
  if (!context) throw failure('NotReadableError', '手机内存不足，无法处理图片')
  return [canvas, context]
}

function encode(canvas: Canvas, type: string, quality: number): Promise<Blob> {
  if ('convertToBlob' in canvas) return canvas.convertToBlob({ type, quality })
  return new Promise((resolve, reject) => {
    canvas.toBlob((blob) => {
      if (blob) resolve(blob)
      else reject(failure('NotReadableError', '手机内存不足，无法处理图片'))
    }, type, quality)
  })
}

function drawStamp(context: Context, stamp: Stamp, size: Size) {
  context.font = `${stamp.size * size.width}px ${stamp.family}`
  context.fillStyle = stamp.color
  context.textAlign = 'right'
  context.textBaseline = 'alphabetic'
  for (const { text, x, y } of stampLines(stamp, size)) context.fillText(text, x, y)
}

/**
 * The picture in less than twice the wanted width. Halving averages all pixels, as one large step would not, and takes
 * a third of the time of the browser's fine smoothing.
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

async function drawVersion(pictures: ImageBitmap[], version: PictureVersion): Promise<[Size, Blob]> {
  const [first] = pictures
  const size = fitWidth(first!, version.width)
  const scale = size.width / first!.width
  const [canvas, context] = createCanvas(size)
  const type = version.path.endsWith('.png') ? 'image/png' : 'image/jpeg'
  if (type === 'image/jpeg') {
    context.fillStyle = '#fff'
    context.fillRect(0, 0, size.width, size.height)
  }
  for (const picture of version.stampOnly ? [] : pictures) {
    const [width, height] = [picture.width * scale, picture.height * scale]
    context.drawImage(halve(picture, width), 0, 0, width, height)
  }
  if (version.stamp) drawStamp(context, version.stamp, size)
  return [size, await encode(canvas, type, (version.quality ?? DEFAULT_QUALITY) / 100)]
}

export async function drawPictures(
  files: Files, layers: readonly (string | Blob)[], versions: readonly PictureVersion[],
): Promise<StoredPicture[]> {
  const pictures: ImageBitmap[] = []
  try {
    for (const layer of layers) pictures.push(await decode(layer, files))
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
