import { expect, it } from 'vitest'
import type { Camera } from './cameras'
import { livePlaylist, readCameraFilmPiece } from './live'
import { TICKS_PER_SECOND } from './mp4'

const start = Date.UTC(2026, 5, 1)
const lines = (text: string, pattern: RegExp) => text.split('\n').filter((line) => pattern.test(line))

it('playlists continue without a gap, and turning the camera changes no earlier piece', () => {
  const camera = { views: [{ pan: 0, tilt: 1, zoom: 0, since: 0 }] } as unknown as Camera
  const before = lines(livePlaylist(camera, 'hd', start), /m4s$/)
  camera.views.push({ pan: 1, tilt: 1, zoom: 0, since: start + 500 })
  const after = lines(livePlaylist(camera, 'hd', start + 4000), /m4s$/)
  expect(after.slice(0, -2)).toEqual(before.slice(2))
  expect(after.at(-1)).toMatch(/110\.m4s$/)
})

it('each piece of a live stream begins two seconds after the one before it', async () => {
  const timeOf = (piece: Buffer) => Number(piece.readBigUInt64BE(piece.indexOf('tfdt') + 8))
  const [one, next] = await Promise.all([7, 8].map((number) => readCameraFilmPiece('smooth', number, '010')))
  expect(timeOf(next!) - timeOf(one!)).toBe(2 * TICKS_PER_SECOND)
})
