import { shell } from '@shell'
import { NConfig } from '@/config/native'
import { hash } from '@/utils'

export const CAMERA_FOLDER = '_doc/'
/** For copies of pictures from the phone's own gallery. */
export const GALLERY_FOLDER = '_downloads/ImageSoure/'

export const thumbnailOf = (path: string): string => `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg`

/** What a page loads to show a file of the phone. */
export const transformUriToPlusLocal = (path: string): string => path && shell.media.addressOf(path)

/** The relative form, which records and tables keep. */
export const transformUriToPlusAbsolute = (path: string): string => path && shell.media.pathOf(path)

/** No two files share a name, so that an unfinished one never takes the place of a good one. */
export function uniqueName(): string {
  const [random] = crypto.getRandomValues(new Uint32Array(1))
  return `${Date.now()}_${random!.toString(36)}`
}
