import { NativeUtil } from '@/native'

/** What another page has left for this one: some leave a record, others its text. Null when there is nothing. */
export function handedOver<T extends object>(key: string): T | null {
  const left = NativeUtil.session<T | string>(key)
  return typeof left === 'string' ? (JSON.parse(left) as T | null) : left
}

/** In ms: a page that comes later wasn't opened by the tap. */
const LATEST = 2000

/** For the page that this tap opens. */
export const leaveForTap = (key: string, left: object) => NativeUtil.session(key, { left, time: Date.now() })

/** Only the first page that asks gets it. */
export function takeFromTap<T extends object>(key: string): T | null {
  const noted = NativeUtil.session<{ left: T; time: number }>(key)
  NativeUtil.removeSession(key)
  return noted && Date.now() - noted.time < LATEST ? noted.left : null
}
