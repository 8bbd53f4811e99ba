import { movePhotosToAlbum } from '@/native/photos/album'
import type { GridPhoto, RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import { deleteUnusedPhotoFiles } from '@/native/photos/owners'
import { createLocalRecordStore } from '@/sync/localRecords'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import { ignoreProgress } from '@/sync/store'
import { logAndReturn } from '@/utils'
import type { MaterialImage } from './records'

/**
 * The photos of a form. If the server asks for certain types of photos, only those in `imgTree` are sent, else those in
 * `pics`.
 */
export interface MaterialFormPhotos {
  pics: GridPhoto[]
  imgTree: RequestedPhotoGroup[]
}

/** Received quantities that the user has counted, by the id of their line. An emptied field has the value "". */
export type CountedQuantities = Readonly<Record<string, number | string>>

/** The receiving firm's unsent confirmation of an arrival. */
export interface MaterialArrivalDraft extends MaterialFormPhotos {
  MaterialAcceptanceID: string
  Content: string
  /** Missing in drafts of earlier versions. */
  counted?: CountedQuantities | null
}

/** The supervisor's unsent check of a batch. */
export interface SupervisorCheckDraft extends MaterialFormPhotos {
  MaterialAcceptanceID: string
  content: string
  type: string
  submitType: string
  /** Whether a laboratory test is required. Missing in drafts of earlier versions. */
  IsInspection?: boolean | null
}

const allPhotos = ({ pics, imgTree }: MaterialFormPhotos): GridPhoto[] => [
  ...pics,
  ...imgTree.flatMap(({ imgs }) => imgs),
]

/** Drafts in a table of the phone, one for each batch. */
const draftsIn = <Draft extends MaterialFormPhotos & { MaterialAcceptanceID: string }>(table: string) =>
  createLocalRecordStore<Draft>(table, {
    key: 'MaterialAcceptanceID',
    photos: allPhotos,
    // Photos taken before the server asked for certain types: the form no longer shows them.
    unshown: ({ imgTree, pics }) => (imgTree.length ? pics : []),
  })

export const materialArrivalDrafts = draftsIn<MaterialArrivalDraft>('t_local_material_confirm')
export const supervisorCheckDrafts = draftsIn<SupervisorCheckDraft>('t_local_material')

/**
 * Ends the drafts of arrivals that can't be confirmed any more: moves their photos to the app's album. Returns whether
 * they had any.
 */
export async function closeArrivalDrafts(ids: readonly string[]): Promise<boolean> {
  const drafts = (await materialArrivalDrafts.find()).filter((draft) => ids.includes(draft.MaterialAcceptanceID))
  for (const draft of drafts) {
    await movePhotosToAlbum(allPhotos(draft))
    await materialArrivalDrafts.drop(draft)
  }
  return drafts.some((draft) => allPhotos(draft).length)
}

/** Deletes the files of uploaded photos from the phone. Their draft must be deleted first. */
export const deleteSentPhotoFiles = (photos: MaterialFormPhotos) =>
  deleteUnusedPhotoFiles(allPhotos(photos)).catch(logAndReturn('forgetPhotos'))

const filesOf = async (photos: readonly GridPhoto[]) =>
  (await sendPhotos(photos as PhotoToSend[], ignoreProgress)).map(({ Address: FileUrl }) => ({ FileUrl }))

/** Uploads the photos. Returns their addresses and types, as the request of a step needs them. */
export async function uploadMaterialPhotos({ pics, imgTree }: MaterialFormPhotos): Promise<MaterialImage[]> {
  if (!imgTree.length) return filesOf(pics)
  const images: MaterialImage[] = []
  for (const { imgs, ParameterExtID, ParameterExtName, ParameterExtValue } of imgTree) {
    const type = { PhotoTypeID: ParameterExtID, PhotoTypeName: ParameterExtName, PhotoTypeExplain: ParameterExtValue }
    images.push(...(await filesOf(imgs)).map((file) => ({ ...file, ...type })))
  }
  return images
}
