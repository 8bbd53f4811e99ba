import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { transferPercent, type UploadedFile } from '@/native/transfers'
import type { ReportProgress } from './area'

/** A photo on the phone: the path of its file, or its picture and the layer that is drawn over it. */
export type PhotoToSend = string | Pick<PhotoRecord, 'source' | 'target' | 'foreground' | 'taken' | 'CreateTime'>

/** Uploads the photos one after another, and returns the uploaded files in the same order. */
export async function sendPhotos(photos: readonly PhotoToSend[], report: ReportProgress): Promise<UploadedFile[]> {
  const sentFiles: UploadedFile[] = []
  /** Reports the progress within a file, too: a video may take as long as all photos together. */
  const tell = (percent: number) => report(Math.trunc((sentFiles.length * 100 + percent) / photos.length))
  for (const photo of photos) {
    const record = typeof photo === 'string' ? { source: photo } : photo
    sentFiles.push(...(await NativeUtil.uploadImgs([record], (progress) => tell(transferPercent(progress)))))
    tell(0)
  }
  return sentFiles
}

/** Converts uploaded files to the entries of records that store file names, too. */
export const namedFileRecords = (files: readonly UploadedFile[]) =>
  files.map(({ Address, FileName, FileType }) => ({ FileUrl: Address, FileName, FileType }))

/** Converts uploaded photos to the entries of records that number them. */
export const numberedImageRecords = (files: readonly UploadedFile[]) =>
  files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
