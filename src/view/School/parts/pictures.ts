import { ApplicationEx } from '@/app/objectStorage'
import { openPictures } from '@/services/openFile'
import type { QuestionPicture } from '@/services/school'

/** Opens the pictures, starting with the chosen one. Questions and options without a picture are left out. */
export function openExamPictures(pictures: readonly QuestionPicture[], chosen: QuestionPicture) {
  const shown = pictures.filter((picture) => picture !== '')
  const index = shown.findIndex((picture) => picture === chosen)
  openPictures(
    shown.map(({ url }) => ApplicationEx.fillSourceHost(url)),
    { index },
    's_picture_list',
  )
}
