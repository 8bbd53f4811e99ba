import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { uploadAddress } from '@/native/transfers'

/** Sends photos together, tells how much has gone up, and answers their addresses. */
export async function uploadTogether(
  photos: readonly Partial<PhotoRecord>[], tell: (progress: string) => void,
): Promise<string[]> {
  if (!photos.length) return []
  const paths = photos.map(({ target, source }) => target || source!)
  const { PostContent } = await NativeUtil.upload(uploadAddress('FileUpload'), paths, ({ uploaded, total }) => {
    if (total > 0) tell(`正在上传${((uploaded / total) * 100).toFixed(2)}%`)
  })
  return PostContent.map(({ Address }) => Address)
}
