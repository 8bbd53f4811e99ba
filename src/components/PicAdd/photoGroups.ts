import type { PhotoGroup } from '@/native/photos/gridPhotos'
import type { Check } from '@/utils/mistakes'

/** The field of a form that holds photos by type: that of the type which lacks one. */
export const GROUP_FIELD = 'photoGroup'

export const missingGroup = (imgTree: readonly PhotoGroup[]) =>
  imgTree.find(({ IsMust, imgs }) => IsMust && !imgs.length)

/** Every type that needs a photo has one. */
export const typedPhotosCheck: Check<{ imgTree: readonly PhotoGroup[] }> = [
  ({ imgTree }) => !missingGroup(imgTree),
  ({ imgTree }) => `请至少添加一张 ${missingGroup(imgTree)?.ParameterExtName} 的照片`,
  GROUP_FIELD,
]
