import type { PhotoRecord } from '@/native/photos/records'
import type { ReportProgress } from '@/sync/area'
import { namedFileRecords, sendPhotos } from '@/sync/photos'
import { sortPhotosWithLayerFirst, isPhotoWithLayer } from '@/sync/pictures'
import type { DesignImage, DesignProblemBody, RemovedImage } from './records'

type BodyPhoto = PhotoRecord | DesignImage | RemovedImage

const isRemoved = (photo: BodyPhoto): photo is RemovedImage => 'IsDeleted' in photo && Boolean(photo.IsDeleted)
const isOwn = (photo: BodyPhoto): photo is PhotoRecord =>
  !('DesignInspectionCheckProblemImgID' in photo && photo.DesignInspectionCheckProblemImgID)

/**
 * Uploads the new photos of a problem, and returns the problem with their addresses. New photos with a layer, such as a
 * drawing or a watermark, come first: lists show the first photo.
 */
export async function withUploadedDesignPhotos<Body extends DesignProblemBody>(body: Body, report: ReportProgress) {
  const photos = body.BaseInfoModel?.ProblemImagesList ?? []
  const own = photos.filter(isOwn)
  const drawn = own.filter(isPhotoWithLayer)
  const inOrder = sortPhotosWithLayerFirst(own)
  const files = namedFileRecords(await sendPhotos(inOrder, report))
  const sentFiles = new Map<BodyPhoto, DesignImage>(inOrder.map((photo, index) => [photo, files[index]!]))
  const plain = photos.filter((photo) => !isRemoved(photo) && !drawn.includes(photo as PhotoRecord))
  const shown = [...drawn, ...plain].map((photo) => sentFiles.get(photo) ?? (photo as DesignImage))
  return {
    ...body,
    CheckProblemModel: { ...body.CheckProblemModel, ...(shown[0] && { ImgUrl: shown[0].FileUrl }) },
    BaseInfoModel: { ...body.BaseInfoModel, ProblemImagesList: [...shown, ...photos.filter(isRemoved)] },
  }
}
