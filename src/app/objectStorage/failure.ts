import { refusalOf } from '@/app/request'

/** A file didn't arrive, and nobody has told the user yet: mostly a weak network. */
export class UploadFailure extends Error {
  readonly status = 500
  readonly State = 255

  get msg() {
    return this.message
  }
}

export const STORAGE_FAILURE = 'OSS upload failure'

/** The request layer has already spoken about what the server refused, so callers find its answer as it is. */
export function uploadFailureOf(error: unknown): unknown {
  if (error instanceof UploadFailure || refusalOf(error)) return error
  return new UploadFailure(STORAGE_FAILURE, { cause: error })
}
