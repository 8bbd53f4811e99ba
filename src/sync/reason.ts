import { isAxiosError } from 'axios'
import { BrokenTransfer, UploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { refusalOf } from '@/app/request'
import { isStorageClearedError, isStorageFullError } from '@/utils/fullPhone'
import { UserError } from '@/utils/userError'

/** True for a response that didn't come from the server, but from the login page of a Wi-Fi, for example. */
const isForeignAnswer = (failure: unknown) =>
  typeof failure === 'object' && failure !== null && 'config' in failure && !refusalOf(failure)

/** True when no response of the server has come. The request may have reached it all the same. */
export function hasNoServerResponse(failure: unknown): boolean {
  if (failure instanceof UploadFailure) return failure instanceof BrokenTransfer || hasNoServerResponse(failure.cause)
  return isAxiosError(failure) ? !failure.response : isForeignAnswer(failure)
}

export const NETWORK_BROKEN_TEXT = '网络中断'

/** Why something could not be sent or fetched, in the user's words; empty when there is nothing that would help him. */
export function failureReasonText(failure: unknown): string {
  const refusal = refusalOf(failure)
  if (refusal) return refusal.Msg || '服务器拒绝了请求'
  if (hasNoServerResponse(failure)) return NETWORK_BROKEN_TEXT
  if (isAxiosError(failure)) return '服务器出错，请稍后再试'
  if (failure instanceof UploadFailure || failure instanceof UploadRefusal) return '照片上传失败'
  if (isStorageFullError(failure)) return '手机存储空间不足，请清理空间后再试'
  if (isStorageClearedError(failure)) return '浏览器已清除手机上保存的数据，请重新打开应用'
  return failure instanceof UserError ? failure.message : ''
}
