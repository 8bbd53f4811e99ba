interface Place {
  /** Index of the file that is being transferred. */
  now: number
  count: number
  total: number
}

export interface DownloadProgress extends Place {
  downloaded: number
}

export interface UploadProgress extends Place {
  uploaded: number
}

export type TransferProgress = DownloadProgress | UploadProgress

/** How much of all files has arrived, from 0 to 100. */
export function transferPercent(progress: TransferProgress): number {
  const { now, count, total } = progress
  const done = 'uploaded' in progress ? progress.uploaded : progress.downloaded
  const share = 100 / count
  return Math.min(100, Math.ceil(share * now + (total > 0 ? (share / total) * done : 0)))
}
