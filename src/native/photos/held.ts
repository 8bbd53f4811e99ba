import { shell } from '@shell'
import { onLoginEnd } from '@/app/loginEnd'
import { logged } from '@/utils'
import { storage } from '../stores'
import { uniqueName } from './paths'
import type { Taking } from './records'

const KEY = 'HELD_PHOTOS'
const FOLDER = '_doc/held/'

/** A photo that only an open page knows. If the phone stops now, the next start moves the photo into the album. */
export interface HeldPhoto {
  source: string
  /** Missing for pictures from the gallery. */
  taken?: Taking
}

export const heldPhotos = () => storage<HeldPhoto[]>(KEY) ?? []

export const holdPhoto = (photo: HeldPhoto) => storage(KEY, [...heldPhotos(), photo])

export const forgetPhoto = (source?: string) =>
  storage(
    KEY,
    heldPhotos().filter((photo) => photo.source !== source),
  )

/** Saves the camera's file until the picture for the page is made, so that a crash doesn't lose the photo. */
export async function holdOriginal(file: Blob, taken: Taking): Promise<string> {
  const source = `${FOLDER}${uniqueName()}.jpg`
  holdPhoto({ source, taken })
  // A full phone is no reason to stop: the smaller picture may still fit.
  await shell.files.write(source, file).catch(() => undefined)
  return source
}

export async function dropPhoto(source: string) {
  forgetPhoto(source)
  await shell.files.remove(source).catch(logged('dropPhoto'))
}

/**
 * Keeps the photo noted until its page closes: the page has sent, saved or discarded it by then. When the end of the
 * login closes the page, the note stays.
 */
export function holdWhileOpen(photo: HeldPhoto) {
  holdPhoto(photo)
  onLoginEnd(shell.views.current().on('close', () => forgetPhoto(photo.source)))
}
