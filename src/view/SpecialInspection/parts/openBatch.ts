import { pictureWithThumbnail } from '@/app/objectStorage'
import { uploadPhotos } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { deleteUnusedPhotoFiles } from '@/native/photos/owners'
import { readStoredInspectionBatch, type StoredInspectionBatch } from '@/services/specialInspection'
import { dayText } from '@/utils'

/** A photo of a batch. New photos have no `FileUrl` until the server has them. */
export interface InspectionBatchPhoto extends GridPhoto {
  FileUrl?: string
}

/** A batch on the inspection page, with the user's unsaved entries. */
export interface EditedInspectionBatch extends StoredInspectionBatch {
  ImageList: InspectionBatchPhoto[]
}

export const batchPhotoFromAddress = (FileUrl: string): InspectionBatchPhoto => ({
  FileUrl,
  ...pictureWithThumbnail(FileUrl),
})

/** Uploads the new photos. Returns the addresses of all photos, the new ones last. */
export async function uploadNewBatchPhotos(
  photos: readonly InspectionBatchPhoto[],
  tell: (progress: string) => void,
): Promise<string[]> {
  const added = photos.filter(({ FileUrl }) => !FileUrl)
  const files = added.length ? await uploadPhotos(added, tell) : []
  return [...photos.flatMap(({ FileUrl }) => FileUrl || []), ...files.map(({ Address }) => Address)]
}

/** Deletes the phone's files of new photos. Call it once the server has saved the record with these photos. */
export const deleteUploadedPhotoFiles = (photos: readonly InspectionBatchPhoto[]) =>
  deleteUnusedPhotoFiles(photos.filter(({ FileUrl }) => !FileUrl))

/** Leaves out photos without a copy on the phone: they can't be shown without a network. */
async function cachedPhotos(pics: readonly string[]): Promise<InspectionBatchPhoto[]> {
  const found = await Promise.all(
    pics.map(async (FileUrl) => {
      const [row] = await NativeUtil.findImageSource(FileUrl)
      const { transformUriToPlusLocal: local } = NativeUtil
      return row ? [{ FileUrl, thumb: local(row.thumbnail), path: local(row.path) }] : []
    }),
  )
  return found.flat()
}

/** Downloads the pictures to the phone and shows these copies. After a failure the server's address stays. */
export async function downloadBatchPhotos(photos: readonly InspectionBatchPhoto[]): Promise<void> {
  for (const photo of photos) {
    const { FileUrl, thumb = '', path = '' } = photo
    if (!FileUrl) continue
    await NativeUtil.bindImageSoure(photo, 'thumb', FileUrl, true, thumb, FileUrl)
    await NativeUtil.bindImageSoure(photo, 'path', FileUrl, false, path)
  }
}

export async function readEditedInspectionBatch(
  InspectionBatchID: string,
  haveNetwork: boolean,
): Promise<EditedInspectionBatch> {
  const batch = await readStoredInspectionBatch(InspectionBatchID)
  if (!batch) throw new Error(`no batch ${InspectionBatchID}`)
  const { PlanDate, SituationDescription, pics } = batch
  return {
    ...batch,
    PlanDate: dayText(PlanDate),
    SituationDescription: SituationDescription ? String(SituationDescription) : null,
    ImageList: haveNetwork ? (pics ?? []).map(batchPhotoFromAddress) : await cachedPhotos(pics ?? []),
  }
}
