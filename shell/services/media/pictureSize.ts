import { typeOf } from '../fileTypes'
import type { Size } from './measures'

/** A file of a few kilobytes can unpack to gigabytes. The largest plans that offices print take half of this. */
const PIXELS_MOST = 120_000_000
/** On a host of somebody's choice. A record may name many of them, and the page unpacks all. */
export const FOREIGN_PIXELS_MOST = 25_000_000

/** Whether the phone has room for the picture. */
export const isUnpackable = (size: Size | null, most = PIXELS_MOST): boolean =>
  Boolean(size) && size!.width * size!.height <= most

type Reader = (file: DataView) => Size | null

/** They lie among the markers of frames, and are none. */
const NO_FRAMES = [0xc4, 0xc8, 0xcc]

/** Tables and what other programs have to say stand before the frame. */
function jpegSize(file: DataView): Size | null {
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

/** A browser makes room for a first frame that is larger than the whole. */
function gifSize(file: DataView): Size {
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

function webpSize(file: DataView): Size | null {
  const kind = file.getUint8(15)
  if (kind === 'X'.charCodeAt(0)) return { width: uint24(file, 24) + 1, height: uint24(file, 27) + 1 }
  if (kind === ' '.charCodeAt(0)) {
    return { width: file.getUint16(26, true) & 0x3fff, height: file.getUint16(28, true) & 0x3fff }
  }
  const bits = file.getUint32(21, true)
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 }
}

/** One name and a version. */
const HEIC_NAMES_LEAST = 16

/**
 * Its parts have sizes of their own; the largest is the whole. An AVIF picture has none: a browser unpacks whatever its
 * frames hold, gigabytes in a file that says 16 × 16. It may call itself by the name of a phone's photo, too.
 */
function heicSize(file: DataView): Size | null {
  const namesEnd = file.getUint32(0)
  if (namesEnd < HEIC_NAMES_LEAST) return null
  for (let place = 8; place < namesEnd; place += 4) if (file.getUint32(place) >>> 8 === 0x617669) return null // "avi"
  let size: Size | null = null
  for (let place = 0; place + 16 <= file.byteLength; place++) {
    if (file.getUint32(place) !== 0x69737065) continue // "ispe"
    const [width, height] = [file.getUint32(place + 8), file.getUint32(place + 12)]
    if (!size || width * height > size.width * size.height) size = { width, height }
  }
  return size
}

/** The oldest ones have a short header of small numbers. */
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

/** As the file itself tells it, without unpacking it; null where it is none of the pictures that phones and offices make. */
export async function pictureSize(picture: Blob): Promise<Size | null> {
  const read = readers[await typeOf(picture)]
  if (!read) return null
  try {
    return read(new DataView(await picture.arrayBuffer()))
  } catch (error) {
    // It ends before it tells.
    if (error instanceof RangeError) return null
    throw error
  }
}
