import { readCameraFilmPiece, readCameraFilmStart } from '../cameras/live'
import { createFilmFromRepeatedPiece } from '../cameras/mp4'
import { FILM_SECONDS } from '../cameras/scene'

/**
 * Films of lessons are generated when they are first requested. Their address contains the camera's view and the length
 * in seconds.
 */
const folder = 'UploadFiles/films/'

export type FilmView = `${0 | 1 | 2}${0 | 1}${0 | 1}`

export const lessonFilmAddress = (view: FilmView, seconds: number) => `${folder}${view}-${seconds}.mp4`

/** Generates the lesson film with the address `key`; null for all other addresses. */
export async function createLessonFilm(key: string): Promise<Buffer | null> {
  const [, view, seconds] =
    /^([0-2][01][01])-(\d{1,3})\.mp4$/.exec(key.startsWith(folder) ? key.slice(folder.length) : '') ?? []
  if (!view) return null
  const [start, piece] = await Promise.all([readCameraFilmStart('hd'), readCameraFilmPiece('hd', 0, view)])
  return createFilmFromRepeatedPiece(start, piece, Math.max(1, Math.round(Number(seconds) / FILM_SECONDS)))
}
