import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Camera, cameraViewAt } from './cameras'
import { copyFilmPieceToPosition, TICKS_PER_SECOND } from './mp4'
import { FILM_SECONDS } from './scene'

export type StreamQuality = 'hd' | 'smooth'

const folder = join(import.meta.dirname, 'film')
/**
 * Pieces of a live stream are numbered from this time on. That keeps their timestamps small enough for every player.
 */
const opened = Date.UTC(2026, 0, 1)
const pieceTime = FILM_SECONDS * 1000
/** The number of pieces in a playlist. */
const listed = 6

/** The playlist with the last seconds of a live stream. Players load it again and again. */
export function livePlaylist(camera: Camera, quality: StreamQuality, now = Date.now()): string {
  const next = Math.floor((now - opened) / pieceTime)
  const pieces = Array.from({ length: listed }, (_, index) => next - listed + index).map((number) => {
    const { pan, tilt, zoom } = cameraViewAt(camera, opened + number * pieceTime)
    return `#EXTINF:${FILM_SECONDS},\n../film/${quality}/${number}/${pan}${tilt}${zoom}.m4s`
  })
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:7',
    `#EXT-X-TARGETDURATION:${FILM_SECONDS}`,
    `#EXT-X-MEDIA-SEQUENCE:${next - listed}`,
    '#EXT-X-INDEPENDENT-SEGMENTS',
    `#EXT-X-MAP:URI="../film/${quality}.mp4"`,
    ...pieces,
    '',
  ].join('\n')
}

export const readCameraFilmStart = (quality: string) => readFile(join(folder, `${quality}.mp4`))

export async function readCameraFilmPiece(quality: string, number: number, view: string): Promise<Buffer> {
  const piece = await readFile(join(folder, `${quality}-${view}.m4s`))
  return copyFilmPieceToPosition(piece, number, number * FILM_SECONDS * TICKS_PER_SECOND)
}
