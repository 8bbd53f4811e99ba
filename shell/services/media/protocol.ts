import type { PictureVersion, StoredPicture } from './types'

export interface DrawingOrder {
  layers: readonly (string | Blob)[]
  versions: readonly PictureVersion[]
}

/** Errors are sent by name and message: an `Error` object would lose its name between threads. */
export type DrawingAnswer = { pictures: StoredPicture[] } | { failure: { name: string; message: string } }
