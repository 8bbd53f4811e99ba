import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { transferPercent, type UploadedFile } from '@/native/transfers'
import type { Report } from './area'

/** A photo of the phone as records name it: its file, or the picture and the layer that is drawn over it. */
export type Photo = string | Pick<PhotoRecord, 'source' | 'target' | 'foreground' | 'taken' | 'CreateTime'>

/** Sends the photos one after another; answers them in their order. */
export async function sendPhotos(photos: readonly Photo[], report: Report): Promise<UploadedFile[]> {
  const sent: UploadedFile[] = []
  /** A video may take as long as all photos together. */
  const tell = (percent: number) => report(Math.trunc((sent.length * 100 + percent) / photos.length))
  for (const photo of photos) {
    const record = typeof photo === 'string' ? { source: photo } : photo
    sent.push(...(await NativeUtil.uploadImgs([record], (progress) => tell(transferPercent(progress)))))
    tell(0)
  }
  return sent
}

/** With their names, as some records want them. */
export const filesOf = (files: readonly UploadedFile[]) =>
  files.map(({ Address, FileName, FileType }) => ({ FileUrl: Address, FileName, FileType }))

/** As records name them. */
export const imagesOf = (files: readonly UploadedFile[]) =>
  files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
