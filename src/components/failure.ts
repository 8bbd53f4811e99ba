import { UploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { isUnreachable, refusalOf, wasRefusalTold } from '@/app/request'

/**
 * What the user reads when something has failed. A text comes whatever failed, after what the request layer says; a
 * function may leave it at that.
 */
export type FailureText = string | ((error: unknown) => string | undefined)

/**
 * Whoever is refused, since somebody else was faster, finds the record as it is now when he goes back. Takes the failure,
 * and passes it on.
 */
export const reloadIfRefused =
  (reload: () => unknown) =>
  (error: unknown): never => {
    if (refusalOf(error)) reload()
    throw error
  }

/** For whoever leaves a refusal to the request layer, as far as that says anything. */
export const unlessRefused =
  (text: string): FailureText =>
  (error) =>
    wasRefusalTold(error) ? undefined : text

const PHOTOS_LOST = '当前网络状态较差，上传失败，请稍后再提交'

/** The same where photos go up first: a refused one has mostly been told when it was sent. */
export const orPhotosLost =
  (text: string): FailureText =>
  (error) => {
    if (error instanceof UploadFailure) return PHOTOS_LOST
    return error instanceof UploadRefusal && error.wasTold ? undefined : failureText(unlessRefused(text), error)
  }

/** For whoever says why it failed. */
export const withReason =
  (text: string): FailureText =>
  (error) =>
    error instanceof UploadFailure ? PHOTOS_LOST : refusalOf(error)?.Msg || text

/** For whoever says nothing but the reason. Of a server out of reach the request layer has told; what else fails speaks English. */
export const bareReason =
  (text: string): FailureText =>
  (error) =>
    isUnreachable(error) ? undefined : refusalOf(error)?.Msg || text

export const failureText = (failure: FailureText, error: unknown) =>
  typeof failure === 'string' ? failure : failure(error)
