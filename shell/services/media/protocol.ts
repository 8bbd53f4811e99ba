import type { PictureVersion, StoredPicture } from './types'

export interface DrawingOrder {
  layers: readonly (string | Blob)[]
  versions: readonly PictureVersion[]
}

/** Errors lose their names on the way between threads. */
export type DrawingAnswer = { pictures: StoredPicture[] } | { failure: { name: string; message: string } }
