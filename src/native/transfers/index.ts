import { download, downloadFile } from './downloads'
import { upload, uploadFile, uploadImgs } from './uploads'

/** The part of `NativeUtil` that sends and fetches files. */
export const transfers = { download, downloadFile, upload, uploadFile, uploadImgs }

export type { DownloadResult } from './downloads'
export { downloadedFile, downloadedPicture, fileExtension, type LocalFile, type UploadedFile } from './files'
export { type TransferProgress, transferPercent } from './progress'
export { uploadAddress } from './uploads'
