import { ApplicationEx } from '@/app/objectStorage'
import { openPictures } from '@/services/openFile'
import type { Picture } from '@/services/school'

/** Opens those of the pictures that there are, at this one. */
export function showPicture(pictures: readonly Picture[], chosen: Picture) {
  const shown = pictures.filter((picture) => picture !== '')
  const index = shown.findIndex((picture) => picture === chosen)
  openPictures(
    shown.map(({ url }) => ApplicationEx.fillSourceHost(url)),
    { index },
    's_picture_list',
  )
}
