/** This module writes MP4 files with a single H.264 track: the parts of live streams, and whole films. */

export interface EncodedFrame {
  isKey: boolean
  content: Uint8Array
}

/** Ticks per second: the unit of all times in these films. */
export const TICKS_PER_SECOND = 1000

const u16 = (...values: number[]) => {
  const bytes = Buffer.alloc(values.length * 2)
  values.forEach((value, index) => bytes.writeUInt16BE(value, index * 2))
  return bytes
}

const u32 = (...values: number[]) => {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, index) => bytes.writeUInt32BE(value, index * 4))
  return bytes
}

function box(type: string, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts)
  return Buffer.concat([u32(content.length + 8), Buffer.from(type), content])
}

const fullBox = (type: string, version: number, flags: number, ...parts: Uint8Array[]) =>
  box(type, u32(version * 0x1000000 + flags), ...parts)

const matrix = u32(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000)

interface TrackFormat {
  width: number
  height: number
  /** The settings for the decoder, as the encoder returns them. */
  description: Uint8Array
}

function pictureFormat({ width, height, description }: TrackFormat): Buffer {
  const picture = box(
    'avc1',
    Buffer.alloc(6),
    u16(1),
    Buffer.alloc(16),
    u16(width, height),
    u32(0x480000, 0x480000, 0),
    u16(1),
    Buffer.alloc(32),
    u16(24, 0xffff),
    box('avcC', description),
  )
  return fullBox('stsd', 0, 0, u32(1), picture)
}

interface Movie {
  width: number
  height: number
  /** The tables that describe the frames, and tell where they are in the file. */
  tables: Buffer[]
  /** In ticks; 0 for a live stream, whose pieces come later. */
  duration: number
}

function movie({ width, height, tables, duration }: Movie, ...rest: Buffer[]): Buffer {
  const data = box('dinf', fullBox('dref', 0, 0, u32(1), fullBox('url ', 0, 1)))
  const track = box(
    'trak',
    fullBox('tkhd', 0, 3, u32(0, 0, 1, 0, duration, 0, 0), u16(0, 0, 0, 0), matrix, u32(width << 16, height << 16)),
    box(
      'mdia',
      fullBox('mdhd', 0, 0, u32(0, 0, TICKS_PER_SECOND, duration), u16(0x55c4, 0)),
      fullBox('hdlr', 0, 0, u32(0), Buffer.from('vide'), Buffer.alloc(13)),
      box('minf', fullBox('vmhd', 0, 1, Buffer.alloc(8)), data, box('stbl', ...tables)),
    ),
  )
  return Buffer.concat([
    box('ftyp', Buffer.from('iso5'), u32(512), Buffer.from('iso5iso6mp41')),
    box(
      'moov',
      fullBox(
        'mvhd',
        0,
        0,
        u32(0, 0, TICKS_PER_SECOND, duration, 0x10000),
        u16(0x100),
        Buffer.alloc(10),
        matrix,
        Buffer.alloc(24),
        u32(2),
      ),
      track,
      ...rest,
    ),
  ])
}

/** The start of a live stream, which a player loads before the first piece. */
export function createFilmStart(format: TrackFormat): Buffer {
  const tables = [
    pictureFormat(format),
    fullBox('stts', 0, 0, u32(0)),
    fullBox('stsc', 0, 0, u32(0)),
    fullBox('stsz', 0, 0, u32(0, 0)),
    fullBox('stco', 0, 0, u32(0)),
  ]
  return movie({ ...format, tables, duration: 0 }, box('mvex', fullBox('trex', 0, 0, u32(1, 1, 0, 0, 0))))
}

/** A piece of a live stream. Each frame lasts `frameTime` ticks, and the first one is a key frame. */
export function createFilmPiece(frames: EncodedFrame[], frameTime: number): Buffer {
  const samples = frames.flatMap(({ isKey, content }) => [content.length, isKey ? 0x2000000 : 0x1010000])
  const build = (dataOffset: number) =>
    box(
      'moof',
      fullBox('mfhd', 0, 0, u32(1)),
      box(
        'traf',
        fullBox('tfhd', 0, 0x20008, u32(1, frameTime)),
        fullBox('tfdt', 1, 0, Buffer.alloc(8)),
        fullBox('trun', 0, 0x601, u32(frames.length, dataOffset, ...samples)),
      ),
    )
  return Buffer.concat([build(build(0).length + 8), box('mdat', ...frames.map(({ content }) => content))])
}

/** Copies a piece to another position in the live stream, which begins at `time`, in ticks. */
export function copyFilmPieceToPosition(piece: Buffer, number: number, time: number): Buffer {
  const moved = Buffer.from(piece)
  moved.writeUInt32BE(number >>> 0, moved.indexOf('mfhd') + 8)
  moved.writeBigUInt64BE(BigInt(time), moved.indexOf('tfdt') + 8)
  return moved
}

/**
 * Makes a complete film that repeats one piece, and in which players can jump to any time. `start` is the start of a
 * live stream of the same size.
 */
export function createFilmFromRepeatedPiece(start: Buffer, piece: Buffer, times: number): Buffer {
  const format = start.subarray(start.indexOf('stsd') - 4)
  const description = Buffer.from(format.subarray(0, format.readUInt32BE(0)))
  const [width, height] = [description.readUInt16BE(48), description.readUInt16BE(50)]
  const run = piece.indexOf('trun')
  const frameTime = piece.readUInt32BE(piece.indexOf('tfhd') + 12)
  const frames = Array.from({ length: piece.readUInt32BE(run + 8) }, (_, index) => ({
    size: piece.readUInt32BE(run + 16 + index * 8),
    isKey: piece.readUInt32BE(run + 20 + index * 8) === 0x2000000,
  }))
  const content = piece.subarray(piece.indexOf('mdat') + 4)
  const count = frames.length * times
  const sizes = frames.map(({ size }) => size)
  const pieces = Array.from({ length: times }, (_, index) => index)
  const keys = pieces.flatMap((index) =>
    frames.flatMap(({ isKey }, place) => (isKey ? index * frames.length + place + 1 : [])),
  )
  const build = (offset: number) =>
    movie({
      width,
      height,
      duration: count * frameTime,
      tables: [
        description,
        fullBox('stts', 0, 0, u32(1, count, frameTime)),
        fullBox('stss', 0, 0, u32(keys.length, ...keys)),
        fullBox('stsc', 0, 0, u32(1, 1, frames.length, 1)),
        fullBox('stsz', 0, 0, u32(0, count, ...pieces.flatMap(() => sizes))),
        fullBox('stco', 0, 0, u32(times, ...pieces.map((index) => offset + index * content.length))),
      ],
    })
  return Buffer.concat([build(build(0).length + 8), box('mdat', ...pieces.map(() => content))])
}
