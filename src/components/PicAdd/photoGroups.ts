import type { PhotoGroup } from '@/native/photos/gridPhotos'
import type { FormCheck } from '@/utils/mistakes'

/** Marks the photo type without its required photo, so that the form can scroll to it. */
export const GROUP_FIELD = 'photoGroup'

export const missingGroup = (imgTree: readonly PhotoGroup[]) =>
  imgTree.find(({ IsMust, imgs }) => IsMust && !imgs.length)

/** Fails if a photo type that requires photos has none. */
export const typedPhotosCheck: FormCheck<{ imgTree: readonly PhotoGroup[] }> = [
  ({ imgTree }) => !missingGroup(imgTree),
  ({ imgTree }) => `请至少添加一张 ${missingGroup(imgTree)?.ParameterExtName} 的照片`,
  GROUP_FIELD,
]
