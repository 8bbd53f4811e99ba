import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { PhotoGroup } from '@/native/photos/gridPhotos'
import { type MaterialFormPhotos, materialPhotoTypes, type PhotoParty } from '@/services/materialAcceptance'

/**
 * Returns an empty group for each photo type that the server asks for. Returns no groups if the types can't be loaded:
 * photos are then taken without types.
 */
export async function loadPhotoGroups(party: PhotoParty): Promise<PhotoGroup[]> {
  try {
    return (await materialPhotoTypes(party)).map((type) => ({ ...type, imgs: [] }))
  } catch (error) {
    shell.toast('获取照片类型失败')
    logFailure(error)
    return []
  }
}

/**
 * Returns the photos of a draft. If they have no types, adds an empty group for each photo type of `party`. Once there
 * are groups, only the photos in them are sent.
 */
export async function restoreDraftPhotos(
  draft: MaterialFormPhotos | undefined,
  party?: PhotoParty,
): Promise<MaterialFormPhotos> {
  const pics = draft?.pics ?? []
  const imgTree = draft?.imgTree ?? []
  return { pics, imgTree: imgTree.length || !party ? imgTree : await loadPhotoGroups(party) }
}
