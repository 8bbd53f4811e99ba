import { detectFileType } from '../fileTypes'
import type { PictureSize } from './measures'

/**
 * The most pixels that a picture may have: a file of a few kilobytes can unpack to gigabytes. The largest printed plans
 * have half as many.
 */
const MAX_PICTURE_PIXELS = 120_000_000
/**
 * The most pixels of a picture on another host than the installation's own. A record may name many such pictures, and a
 * page unpacks them all.
 */
export const MAX_FOREIGN_PICTURE_PIXELS = 25_000_000

/** Whether the phone has the memory to unpack a picture of this size. */
export const pictureFitsInMemory = (size: PictureSize | null, most = MAX_PICTURE_PIXELS): boolean =>
  Boolean(size) && size!.width * size!.height <= most

type Reader = (file: DataView) => PictureSize | null

/** JPEG markers that don't begin a frame, although their numbers lie among those that do. */
const NO_FRAMES = [0xc4, 0xc8, 0xcc]

/** Skips the tables and notes that stand before the frame, which holds the size. */
function jpegSize(file: DataView): PictureSize | null {
  for (let place = 2; ;) {
    while (file.getUint8(place) !== 0xff) place++
    while (file.getUint8(place) === 0xff) place++
    const marker = file.getUint8(place)
    if (marker >= 0xc0 && marker <= 0xcf && !NO_FRAMES.includes(marker)) {
      return { width: file.getUint16(place + 6), height: file.getUint16(place + 4) }
    }
    const isAlone = marker <= 0x01 || (marker >= 0xd0 && marker <= 0xd8)
    place += isAlone ? 1 : 1 + file.getUint16(place + 1)
  }
}

/** Counts the first frame, too: if it is larger than the picture, a browser reserves memory for the frame. */
function gifSize(file: DataView): PictureSize {
  const whole = { width: file.getUint16(6, true), height: file.getUint16(8, true) }
  const tableSize = (flags: number) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  let place = 13 + tableSize(file.getUint8(10))
  while (file.getUint8(place) === 0x21) {
    place += 2
    while (file.getUint8(place)) place += file.getUint8(place) + 1
    place++
  }
  const edge = (start: number) => file.getUint16(place + start, true) + file.getUint16(place + start + 4, true)
  return { width: Math.max(whole.width, edge(1)), height: Math.max(whole.height, edge(3)) }
}

const uint24 = (file: DataView, place: number) => file.getUint16(place, true) + file.getUint8(place + 2) * 65_536

function webpSize(file: DataView): PictureSize | null {
  const kind = file.getUint8(15)
  if (kind === 'X'.charCodeAt(0)) return { width: uint24(file, 24) + 1, height: uint24(file, 27) + 1 }
  if (kind === ' '.charCodeAt(0)) {
    return { width: file.getUint16(26, true) & 0x3fff, height: file.getUint16(28, true) & 0x3fff }
  }
  const bits = file.getUint32(21, true)
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 }
}

/** In bytes: the length of the shortest header, which names one format and its version. */
const HEIC_NAMES_LEAST = 16

/**
 * The size of a HEIC photo's largest part, which is the whole photo. Null for AVIF pictures, even if they claim to be
 * HEIC: a browser unpacks their frames, which may be gigabytes in a file that claims 16 × 16 pixels.
 */
function heicSize(file: DataView): PictureSize | null {
  const namesEnd = file.getUint32(0)
  if (namesEnd < HEIC_NAMES_LEAST) return null
  for (let place = 8; place < namesEnd; place += 4) if (file.getUint32(place) >>> 8 === 0x617669) return null // "avi"
  let size: PictureSize | null = null
  for (let place = 0; place + 16 <= file.byteLength; place++) {
    if (file.getUint32(place) !== 0x69737065) continue // "ispe"
    const [width, height] = [file.getUint32(place + 8), file.getUint32(place + 12)]
    if (!size || width * height > size.width * size.height) size = { width, height }
  }
  return size
}

/** The oldest BMP files have a header of 12 bytes, with small numbers. */
const bmpSize: Reader = (file) =>
  file.getUint32(14, true) === 12
    ? { width: file.getUint16(18, true), height: file.getUint16(20, true) }
    : { width: Math.abs(file.getInt32(18, true)), height: Math.abs(file.getInt32(22, true)) }

const readers: Record<string, Reader> = {
  'image/jpeg': jpegSize,
  'image/png': (file) => ({ width: file.getUint32(16), height: file.getUint32(20) }),
  'image/gif': gifSize,
  'image/webp': webpSize,
  'image/bmp': bmpSize,
  'image/heic': heicSize,
}

/**
 * Reads a picture's size from its file, without unpacking it. Null if the file doesn't tell the size in a known form,
 * as for AVIF and SVG pictures.
 */
export async function readPictureSize(picture: Blob): Promise<PictureSize | null> {
  const read = readers[await detectFileType(picture)]
  if (!read) return null
  try {
    return read(new DataView(await picture.arrayBuffer()))
  } catch (error) {
    // The file ends before it tells its size.
    if (error instanceof RangeError) return null
    throw error
  }
}
