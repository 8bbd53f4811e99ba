import { UploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { isServerUnreachable, refusalOf, wasRefusalShown } from '@/app/request'

/**
 * The message when something has failed. A text is shown even if the request layer has already told the user; a
 * function returns undefined if he needs no further message.
 */
export type FailureText = string | ((error: unknown) => string | undefined)

/**
 * For `.catch()`: reloads the record if the server has refused a change, as another user may have been faster. Throws
 * the error again.
 */
export const reloadIfRefused =
  (reload: (error: unknown) => unknown) =>
  (error: unknown): never => {
    if (refusalOf(error)) reload(error)
    throw error
  }

/** Shows `text`, unless the request layer has shown the reason of a refusal. */
export const textUnlessRefused =
  (text: string): FailureText =>
  (error) =>
    wasRefusalShown(error) ? undefined : text

const PHOTOS_LOST = '当前网络状态较差，上传失败，请稍后再提交'

/**
 * Like `textUnlessRefused`, for requests that upload photos first: lost photos have a text of their own, and nothing is
 * shown if the upload has already told the user why a photo was refused.
 */
export const textUnlessRefusedOrPhotosLost =
  (text: string): FailureText =>
  (error) => {
    if (error instanceof UploadFailure) return PHOTOS_LOST
    return error instanceof UploadRefusal && error.wasTold ? undefined : failureText(textUnlessRefused(text), error)
  }

/** Shows the server's reason for a refusal, a text about lost photos, or else `text`. */
export const refusalReasonOrText =
  (text: string): FailureText =>
  (error) =>
    error instanceof UploadFailure ? PHOTOS_LOST : refusalOf(error)?.Msg || text

/**
 * Shows the server's reason for a refusal, or else `text`. Shows nothing if the server is unreachable: the request
 * layer has told the user.
 */
export const refusalReasonUnlessUnreachable =
  (text: string): FailureText =>
  (error) =>
    isServerUnreachable(error) ? undefined : refusalOf(error)?.Msg || text

export const failureText = (failure: FailureText, error: unknown) =>
  typeof failure === 'string' ? failure : failure(error)
