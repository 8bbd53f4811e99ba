import { NativeUtil } from '@/native'
import { UserError } from '@/utils/userError'
import type { Report } from './area'
import { filesOf, type Photo, sendPhotos } from './photos'
import { noReport } from './store'
import { takePictureTurn } from './turn'

/** Brings pictures to the phone. It fails when some have still to come. */
export async function fetchPictures(addresses: readonly string[], report: Report) {
  const missing = await takePictureTurn(() => NativeUtil.downloadImg(addresses, false, report))
  if (missing > 0) throw new UserError(`${missing}张图片未能下载，下次同步时继续`)
}

/** Camera photos whose stamp is still owed get theirs when they are sent. */
export const hasLayer = (photo: Photo) =>
  typeof photo !== 'string' && Boolean(photo.foreground || photo.CreateTime || (photo.taken && photo.foreground === ''))

/** The server shows a record by its first picture: one that was drawn on, where there is one. */
export const drawnFirst = <Taken extends Photo>(photos: readonly Taken[]): Taken[] => [
  ...photos.filter(hasLayer),
  ...photos.filter((photo) => !hasLayer(photo)),
]

interface SentPicture {
  FileUrl: string
  FileName?: string
  FileType?: string
}

/** Those that the server has, and then the others as it keeps them from now on. */
export async function sendPictures(pictures: readonly object[]): Promise<SentPicture[]> {
  const isSent = (picture: Partial<SentPicture>): picture is SentPicture => Boolean(picture.FileUrl)
  const files = await sendPhotos(drawnFirst(pictures.filter((picture) => !isSent(picture)) as Photo[]), noReport)
  const sent = pictures.filter(isSent).map(({ FileUrl, FileName, FileType }) => ({ FileUrl, FileName, FileType }))
  return [...sent, ...filesOf(files)]
}
