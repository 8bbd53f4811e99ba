import { UserError } from '@/utils/userError'

/** A file couldn't be uploaded. `msg` is the reason, or the server's response if the server refused a request. */
export class UploadFailure extends Error {
  readonly status = 500
  readonly State = 255
  readonly msg: unknown

  constructor(message: string, options: ErrorOptions = {}) {
    super(message, options)
    const { cause } = options as { cause?: Partial<Error> | null }
    this.msg = cause && !cause.message ? cause : message
  }
}

/** The connection broke during an upload, or a web page came instead of the server's response. */
export class BrokenTransfer extends UploadFailure {}

/** The server has refused a file. */
export class UploadRefusal extends Error {
  /** `wasTold`: the user has already seen the reason. */
  constructor(
    message: string,
    readonly wasTold = false,
  ) {
    super(message)
  }
}

/**
 * Whether a photo or file couldn't be uploaded. Records follow their files, so the server hasn't got the record either.
 */
export const isFileUploadError = (error: unknown): boolean =>
  error instanceof UploadFailure ||
  error instanceof UploadRefusal ||
  (error instanceof UserError && isFileUploadError(error.cause))

/** The server has accepted an upload, but its response names no file. */
export class NoFileInResponse extends UploadFailure {}

export const STORAGE_FAILURE_MESSAGE = 'OSS upload failure'

/** The error for the HTTP status of a failed transfer; 0 stands for a broken connection. */
export const createUploadFailure = (status: number, message = STORAGE_FAILURE_MESSAGE): UploadFailure =>
  status === 0 ? new BrokenTransfer(message) : new UploadFailure(message)

export function toUploadFailure(error: unknown): UploadFailure {
  if (error instanceof UploadFailure) return error
  return new UploadFailure((error as Error | null)?.message || STORAGE_FAILURE_MESSAGE, { cause: error })
}
