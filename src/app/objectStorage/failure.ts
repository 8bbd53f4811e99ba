import { refusalOf } from '@/app/request'

/** A file didn't arrive. `msg` says why, or holds the server's refusal, of which the request layer has spoken. */
export class UploadFailure extends Error {
  readonly status = 500
  readonly State = 255
  readonly msg: unknown

  constructor(message: string, options?: ErrorOptions) {
    super(message, options)
    this.msg = refusalOf(options?.cause) ? options!.cause : message
  }
}

export const STORAGE_FAILURE = 'OSS upload failure'

export function uploadFailureOf(error: unknown): UploadFailure {
  if (error instanceof UploadFailure) return error
  return new UploadFailure((error as Error | null)?.message || STORAGE_FAILURE, { cause: error })
}
