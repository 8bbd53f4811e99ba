import { NativeUtil } from '@/native'

/** What another page has left for this one: some leave a record, others its text. Null when there is nothing. */
export function handedOver<T extends object>(key: string): T | null {
  const left = NativeUtil.session<T | string>(key)
  return typeof left === 'string' ? (JSON.parse(left) as T | null) : left
}
