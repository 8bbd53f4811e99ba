import { shell } from '@shell'
import { NConfig } from '@/config/native'
import { hash } from '@/utils'

export const CAMERA_FOLDER = '_doc/'
/** Holds copies of pictures that the user has chosen from the phone's gallery. */
export const GALLERY_FOLDER = '_downloads/ImageSoure/'

export const thumbnailPathOf = (path: string): string => `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg`

/** The address under which a page can show a file of the phone. */
export const transformUriToPlusLocal = (path: string): string => path && shell.media.phoneFileAddress(path)

/** The relative path of a phone file, as records and tables hold it. */
export const transformUriToPlusAbsolute = (path: string): string => path && shell.media.phoneFilePath(path)

/** A new file name each time, so that an unfinished file never replaces a good one. */
export function createFileName(): string {
  const [random] = crypto.getRandomValues(new Uint32Array(1))
  return `${Date.now()}_${random!.toString(36)}`
}
