const transfer = { retryInterval: 0, timeout: 10, retry: 0 }

/** Folders on the phone, and options for uploads and downloads. Each transfer gets its own options object. */
export const NConfig = {
  DOWNLOAD_SAVE_PATH: '_downloads/ImageSource/',
  DOWNLOAD_FILE_PATH: '_downloads/FileSource/',
  THUMBNAIL_PATH: '_downloads/thumbnails/',
  MERGE_SAVE_PATH: '_doc/magre/',
  downloader: () => ({ ...transfer }),
  uploader: () => ({ method: 'POST', ...transfer }),
}
