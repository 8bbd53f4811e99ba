import { shell } from '@shell'
import { onLoginEnd } from '@/app/loginEnd'
import { logAndReturn } from '@/utils'
import { storage } from '../stores'
import { createFileName } from './paths'
import type { PhotoOrigin } from './records'

const KEY = 'HELD_PHOTOS'
const FOLDER = '_doc/held/'

/** A photo that only an open page knows. If the phone stops now, the next start moves the photo into the album. */
export interface UnsavedPhoto {
  source: string
  /** Missing for pictures from the gallery. */
  taken?: PhotoOrigin
}

export const readUnsavedPhotos = () => storage<UnsavedPhoto[]>(KEY) ?? []

export const noteUnsavedPhoto = (photo: UnsavedPhoto) => storage(KEY, [...readUnsavedPhotos(), photo])

export const forgetUnsavedPhoto = (source?: string) =>
  storage(
    KEY,
    readUnsavedPhotos().filter((photo) => photo.source !== source),
  )

/** Saves the camera's file until the picture for the page is made, so that a crash doesn't lose the photo. */
export async function saveCameraOriginal(file: Blob, taken: PhotoOrigin): Promise<string> {
  const source = `${FOLDER}${createFileName()}.jpg`
  noteUnsavedPhoto({ source, taken })
  // Ignores the error of a full phone: the smaller picture may still fit.
  await shell.files.write(source, file).catch(() => undefined)
  return source
}

export async function deleteUnsavedPhoto(source: string) {
  forgetUnsavedPhoto(source)
  await shell.files.remove(source).catch(logAndReturn('dropPhoto'))
}

/**
 * Keeps the photo noted until its page closes: the page has sent, saved or discarded it by then. When the end of the
 * login closes the page, the note stays.
 */
export function noteUnsavedPhotoUntilClose(photo: UnsavedPhoto) {
  noteUnsavedPhoto(photo)
  onLoginEnd(shell.views.current().on('close', () => forgetUnsavedPhoto(photo.source)))
}
