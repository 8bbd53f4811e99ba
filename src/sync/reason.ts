import { isAxiosError } from 'axios'
import { refusalOf } from '@/app/request'

/** Nobody knows whether the server has been reached. */
export const isSilence = (failure: unknown) => isAxiosError(failure) && !failure.response

/** Why something could not be sent or fetched, in the user's words. */
export function reasonOf(failure: unknown): string {
  const refusal = refusalOf(failure)
  if (refusal) return refusal.Msg || '服务器没有接受'
  if (isSilence(failure)) return '网络中断'
  if (isAxiosError(failure)) return '服务器出错，请稍后再试'
  return failure instanceof Error ? failure.message : ''
}
