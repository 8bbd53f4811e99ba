import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import {
  type MaterialFormPhotos,
  fetchMaterialPhotoTypes,
  type MaterialPhotoParty,
} from '@/services/materialAcceptance'

/**
 * Returns an empty group for each photo type that the server asks for. Returns no groups if the types can't be loaded:
 * photos are then taken without types.
 */
export async function loadMaterialPhotoGroups(party: MaterialPhotoParty): Promise<RequestedPhotoGroup[]> {
  try {
    return (await fetchMaterialPhotoTypes(party)).map((type) => ({ ...type, imgs: [] }))
  } catch (error) {
    shell.toast('获取照片类型失败')
    logFailure(error)
    return []
  }
}

/**
 * Returns the photos of a draft. If they aren't grouped by type, adds an empty group for each photo type of `party`.
 */
export async function restoreMaterialDraftPhotos(
  draft: MaterialFormPhotos | undefined,
  party?: MaterialPhotoParty,
): Promise<MaterialFormPhotos> {
  const pics = draft?.pics ?? []
  const imgTree = draft?.imgTree ?? []
  return { pics, imgTree: imgTree.length || !party ? imgTree : await loadMaterialPhotoGroups(party) }
}
