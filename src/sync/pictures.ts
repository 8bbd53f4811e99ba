import { NativeUtil } from '@/native'
import { UserError } from '@/utils/userError'
import type { ReportProgress } from './area'
import { namedFileRecords, type PhotoToSend, sendPhotos } from './photos'
import { ignoreProgress } from './store'
import { runPictureDownloadAlone } from './turn'

/** Downloads pictures to the phone. Throws when some are still missing. */
export async function downloadMissingPictures(addresses: readonly string[], report: ReportProgress) {
  const missing = await runPictureDownloadAlone(() => NativeUtil.downloadImg(addresses, false, report))
  if (missing > 0) throw new UserError(`${missing}张图片未能下载，下次同步时继续`)
}

/**
 * True for a photo with a layer over its picture, and for all photos of the app's album. Camera photos whose stamp
 * isn't drawn yet count, too: they get it when they are sent.
 */
export const isPhotoWithLayer = (photo: PhotoToSend) =>
  typeof photo !== 'string' && Boolean(photo.foreground || photo.CreateTime || (photo.taken && photo.foreground === ''))

/**
 * Puts the photos with a layer first: the server shows a record by its first picture, and that should be one with
 * drawings.
 */
export const sortPhotosWithLayerFirst = <Taken extends PhotoToSend>(photos: readonly Taken[]): Taken[] => [
  ...photos.filter(isPhotoWithLayer),
  ...photos.filter((photo) => !isPhotoWithLayer(photo)),
]

interface SentPicture {
  FileUrl: string
  FileName?: string
  FileType?: string
}

/** Uploads the new pictures. Returns those that the server had already, then the new ones. */
export async function uploadNewPictures(pictures: readonly object[]): Promise<SentPicture[]> {
  const isSent = (picture: Partial<SentPicture>): picture is SentPicture => Boolean(picture.FileUrl)
  const files = await sendPhotos(
    sortPhotosWithLayerFirst(pictures.filter((picture) => !isSent(picture)) as PhotoToSend[]),
    ignoreProgress,
  )
  const sent = pictures.filter(isSent).map(({ FileUrl, FileName, FileType }) => ({ FileUrl, FileName, FileType }))
  return [...sent, ...namedFileRecords(files)]
}
