import { shell } from '@shell'
import { onLoginEnd } from '@/app/loginEnd'
import { logged } from '@/utils'
import { storage } from '../stores'
import { uniqueName } from './paths'
import type { Taking } from './records'

const KEY = 'HELD_PHOTOS'
const FOLDER = '_doc/held/'

/** A photo whose page is still open: if the phone stops now, nothing else may know of it. */
export interface HeldPhoto {
  source: string
  /** Of one from the gallery nobody knows it. */
  taken?: Taking
}

export const heldPhotos = () => storage<HeldPhoto[]>(KEY) ?? []

export const holdPhoto = (photo: HeldPhoto) => storage(KEY, [...heldPhotos(), photo])

export const forgetPhoto = (source?: string) =>
  storage(
    KEY,
    heldPhotos().filter((photo) => photo.source !== source),
  )

/** Keeps what the camera gave, as it is, while the picture for the page is made. */
export async function holdOriginal(file: Blob, taken: Taking): Promise<string> {
  const source = `${FOLDER}${uniqueName()}.jpg`
  holdPhoto({ source, taken })
  // Where it finds no room, the smaller picture still may.
  await shell.files.write(source, file).catch(() => undefined)
  return source
}

export async function dropPhoto(source: string) {
  forgetPhoto(source)
  await shell.files.remove(source).catch(logged('dropPhoto'))
}

/** A page that closes has sent, stored or given up its photos, unless the login has ended under it. */
export function holdWhileOpen(photo: HeldPhoto) {
  holdPhoto(photo)
  onLoginEnd(shell.views.current().on('close', () => forgetPhoto(photo.source)))
}
