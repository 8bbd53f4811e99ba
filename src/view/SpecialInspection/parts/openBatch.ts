import { pictureAt } from '@/app/objectStorage'
import { uploadPhotos } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { releasePhotos } from '@/native/photos/owners'
import { storedBatch, type StoredBatch } from '@/services/specialInspection'
import { dayText } from '@/utils'

/** One that the server has carries its address. */
export interface BatchPhoto extends GridPhoto {
  FileUrl?: string
}

/** A batch as its page holds it, with what the inspector has entered and not saved. */
export interface OpenBatch extends StoredBatch {
  ImageList: BatchPhoto[]
}

/** As the server has it. */
export const photoAt = (FileUrl: string): BatchPhoto => ({ FileUrl, ...pictureAt(FileUrl) })

/** Sends the new photos; those that the server has stay as they are. Answers the addresses of all. */
export async function addressesOf(photos: readonly BatchPhoto[], tell: (progress: string) => void): Promise<string[]> {
  const added = photos.filter(({ FileUrl }) => !FileUrl)
  const files = added.length ? await uploadPhotos(added, tell) : []
  return [...photos.flatMap(({ FileUrl }) => FileUrl || []), ...files.map(({ Address }) => Address)]
}

/** Of the photos of a record that has arrived, the phone's own go. */
export const releaseSent = (photos: readonly BatchPhoto[]) => releasePhotos(photos.filter(({ FileUrl }) => !FileUrl))

/** Without a network only the pictures that lie on the phone can be shown. */
async function cachedPhotos(pics: readonly string[]): Promise<BatchPhoto[]> {
  const found = await Promise.all(
    pics.map(async (FileUrl) => {
      const [row] = await NativeUtil.findImageSource(FileUrl)
      const { transformUriToPlusLocal: local } = NativeUtil
      return row ? [{ FileUrl, thumb: local(row.thumbnail), path: local(row.path) }] : []
    }),
  )
  return found.flat()
}

/** Keeps the pictures on the phone and shows its own copies; one that doesn't come stays as the server has it. */
export async function keepPhotos(photos: readonly BatchPhoto[]): Promise<void> {
  for (const photo of photos) {
    const { FileUrl, thumb = '', path = '' } = photo
    if (!FileUrl) continue
    await NativeUtil.bindImageSoure(photo, 'thumb', FileUrl, true, thumb, FileUrl)
    await NativeUtil.bindImageSoure(photo, 'path', FileUrl, false, path)
  }
}

export async function readBatch(InspectionBatchID: string, haveNetwork: boolean): Promise<OpenBatch> {
  const batch = await storedBatch(InspectionBatchID)
  if (!batch) throw new Error(`no batch ${InspectionBatchID}`)
  const { PlanDate, SituationDescription, pics } = batch
  return {
    ...batch,
    PlanDate: dayText(PlanDate),
    SituationDescription: SituationDescription ? String(SituationDescription) : null,
    ImageList: haveNetwork ? (pics ?? []).map(photoAt) : await cachedPhotos(pics ?? []),
  }
}
