import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import { releasePhotos } from '@/native/photos/owners'
import { localRecords } from '@/sync/localRecords'
import { type Photo, sendPhotos } from '@/sync/photos'
import { noReport } from '@/sync/store'
import { logged } from '@/utils'
import type { MaterialImage } from './records'

/** Photos as a form holds them. Where the server names types, only those by type count. */
export interface FormPhotos {
  pics: GridPhoto[]
  imgTree: PhotoGroup[]
}

/** What the receiving firm has begun to say about an arrival. */
export interface ArrivalDraft extends FormPhotos {
  MaterialAcceptanceID: string
  Content: string
}

/** What the supervisor has begun to say about a batch. */
export interface StepDraft extends FormPhotos {
  MaterialAcceptanceID: string
  content: string
  type: string
  submitType: string
}

const allPhotos = ({ pics, imgTree }: FormPhotos): GridPhoto[] => [...pics, ...imgTree.flatMap(({ imgs }) => imgs)]

/** One draft for each batch. */
const draftsIn = <Draft extends FormPhotos & { MaterialAcceptanceID: string }>(table: string) =>
  localRecords<Draft>(table, {
    key: 'MaterialAcceptanceID',
    photos: allPhotos,
    // From before the types were known.
    unshown: ({ imgTree, pics }) => (imgTree.length ? pics : []),
  })

export const arrivalDrafts = draftsIn<ArrivalDraft>('t_local_material_confirm')
export const stepDrafts = draftsIn<StepDraft>('t_local_material')

/** Once they have arrived, and their draft is gone, the phone needs their files no more. */
export const forgetPhotos = (photos: FormPhotos) => releasePhotos(allPhotos(photos)).catch(logged('forgetPhotos'))

const filesOf = async (photos: readonly GridPhoto[]) =>
  (await sendPhotos(photos as Photo[], noReport)).map(({ Address: FileUrl }) => ({ FileUrl }))

/** Sends the photos, and answers them as a step names them. */
export async function sendMaterialPhotos({ pics, imgTree }: FormPhotos): Promise<MaterialImage[]> {
  if (!imgTree.length) return filesOf(pics)
  const images: MaterialImage[] = []
  for (const { imgs, ParameterExtID, ParameterExtName, ParameterExtValue } of imgTree) {
    const type = { PhotoTypeID: ParameterExtID, PhotoTypeName: ParameterExtName, PhotoTypeExplain: ParameterExtValue }
    images.push(...(await filesOf(imgs)).map((file) => ({ ...file, ...type })))
  }
  return images
}
