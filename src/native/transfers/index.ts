import { download, downloadFile } from './downloads'
import { upload, uploadFile, uploadImgs } from './uploads'

/** The part of `NativeUtil` that sends and fetches files. */
export const transferFunctions = { download, downloadFile, upload, uploadFile, uploadImgs }

export { downloadedFilePath, type UploadedFile } from './files'
export { transferPercent } from './progress'
export { uploadAddress } from './uploads'
