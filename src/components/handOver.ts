import { NativeUtil } from '@/native'

/**
 * Reads a record that another page has left in the session storage, as an object or as JSON. Returns null if there is
 * none.
 */
export function readHandedOverRecord<T extends object>(key: string): T | null {
  const left = NativeUtil.session<T | string>(key)
  return typeof left === 'string' ? (JSON.parse(left) as T | null) : left
}
