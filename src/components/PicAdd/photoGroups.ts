import type { RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import type { FormCheck } from '@/utils/mistakes'

/** Marks the photo type without its required photo, so that the form can scroll to it. */
export const MISSING_PHOTO_FIELD = 'photoGroup'

export const findGroupWithoutPhoto = (imgTree: readonly RequestedPhotoGroup[]) =>
  imgTree.find(({ IsMust, imgs }) => IsMust && !imgs.length)

/** Fails if a photo type that requires photos has none. */
export const requiredPhotoTypesCheck: FormCheck<{ imgTree: readonly RequestedPhotoGroup[] }> = [
  ({ imgTree }) => !findGroupWithoutPhoto(imgTree),
  ({ imgTree }) => `请至少添加一张 ${findGroupWithoutPhoto(imgTree)?.ParameterExtName} 的照片`,
  MISSING_PHOTO_FIELD,
]
