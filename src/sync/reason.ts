import { isAxiosError } from 'axios'
import { refusalOf } from '@/app/request'

/** Why something could not be sent or fetched, in the user's words. */
export function reasonOf(failure: unknown): string {
  const refusal = refusalOf(failure)
  if (refusal) return refusal.Msg || '服务器没有接受'
  if (isAxiosError(failure)) return failure.response ? '服务器出错，请稍后再试' : '网络中断'
  return failure instanceof Error ? failure.message : ''
}
