import { shallowRef } from 'vue'
import { distinct } from '@/utils'
import { NativeUtil } from '@/native'

const MOST = 3

/** The newest choices, which every chooser with the same key offers first until the application starts anew. */
export function useRecent<T extends object>(key: string, id: keyof T) {
  const records = shallowRef(NativeUtil.session<T[]>(key) ?? [])
  return {
    get records() {
      return records.value
    },
    add(record: T) {
      records.value = distinct([record, ...records.value], id).slice(0, MOST)
      NativeUtil.session(key, records.value)
    },
  }
}
