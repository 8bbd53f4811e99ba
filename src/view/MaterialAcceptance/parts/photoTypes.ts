import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { PhotoGroup } from '@/native/photos/gridPhotos'
import { type FormPhotos, materialPhotoTypes, type PhotoParty } from '@/services/materialAcceptance'

/** A place for the photos of each type that the server wants; without them all photos stand together. */
export async function photoGroups(party: PhotoParty): Promise<PhotoGroup[]> {
  try {
    return (await materialPhotoTypes(party)).map((type) => ({ ...type, imgs: [] }))
  } catch (error) {
    shell.toast('获取照片类型失败')
    logFailure(error)
    return []
  }
}

/** Photos from a time when the types were out of reach stay in the draft, but only those by type count. */
export async function draftedPhotos(draft: FormPhotos | undefined, party?: PhotoParty): Promise<FormPhotos> {
  const pics = draft?.pics ?? []
  const imgTree = draft?.imgTree ?? []
  return { pics, imgTree: imgTree.length || !party ? imgTree : await photoGroups(party) }
}
