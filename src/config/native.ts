const transfer = { retryInterval: 0, timeout: 10, retry: 0 }

/** Folders of the phone, and the options of its transfers: a fresh record for each task. */
export const NConfig = {
  DOWNLOAD_SAVE_PATH: '_downloads/ImageSource/',
  DOWNLOAD_FILE_PATH: '_downloads/FileSource/',
  THUMBNAIL_PATH: '_downloads/thumbnails/',
  MERGE_SAVE_PATH: '_doc/magre/',
  downloader: () => ({ ...transfer }),
  uploader: () => ({ method: 'POST', ...transfer }),
}
