import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoRecord } from '@/native/photos/records'
import type { UploadedFile } from '@/native/transfers'

/**
 * Uploads photos, and reports the progress with `tell` if their size is known. After a failure the next attempt begins
 * with the photo that failed.
 */
export function uploadPhotos(
  photos: readonly GridPhoto[],
  tell: (progress: string) => void,
  what = '',
): Promise<UploadedFile[]> {
  return NativeUtil.uploadImgs(photos as PhotoRecord[], ({ now, count, uploaded, total }) => {
    if (total > 0) tell(`正在上传${what}${(((now + Math.min(1, uploaded / total)) / count) * 100).toFixed(2)}%`)
  })
}

/** Texts of the waiting layer: before the upload reports its progress, and after the last photo. */
export const UPLOADING_TEXT = '正在上传0%'
export const SUBMITTING_TEXT = '正在提交，请稍后...'
