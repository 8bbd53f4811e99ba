import { UserError } from '@/utils/userError'

/** A file didn't arrive. `msg` says why, or holds the server's answer, of which the request layer has spoken. */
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

/** Nothing answered on the file's way. */
export class BrokenTransfer extends UploadFailure {}

/** The server has answered, and doesn't take the file. */
export class UploadRefusal extends Error {
  /** `wasTold`: the user has read the reason. */
  constructor(
    message: string,
    readonly wasTold = false,
  ) {
    super(message)
  }
}

/** A photo or file didn't arrive: the record that names it was not sent at all. */
export const isFileFailure = (error: unknown): boolean =>
  error instanceof UploadFailure ||
  error instanceof UploadRefusal ||
  (error instanceof UserError && isFileFailure(error.cause))

/** The server has answered, and names no file. */
export class NoFileKept extends UploadFailure {}

export const STORAGE_FAILURE = 'OSS upload failure'

/** What a transfer that ended with this status failed of. */
export const transferFailure = (status: number, message = STORAGE_FAILURE): UploadFailure =>
  status === 0 ? new BrokenTransfer(message) : new UploadFailure(message)

export function uploadFailureOf(error: unknown): UploadFailure {
  if (error instanceof UploadFailure) return error
  return new UploadFailure((error as Error | null)?.message || STORAGE_FAILURE, { cause: error })
}
