import { shallowRef } from 'vue'
import { NativeUtil } from '@/native'
import { distinct } from '@/utils'

interface Options<T, Shown> {
  most?: number
  /** Keeps the choices when the application is restarted. */
  lasting?: boolean
  /** Converts a stored record to the form in which `records` returns it. */
  read?: (stored: T) => Shown
}

/** The user's latest choices, without duplicates. All choosers with the same `key` share them. */
export function useRecentChoices<T extends object, Shown extends T = T>(
  key: string,
  id: keyof T,
  { most = 3, lasting, read = (stored) => stored as Shown }: Options<T, Shown> = {},
) {
  const store = lasting ? NativeUtil.storage : NativeUtil.session
  const records = shallowRef((store<T[]>(key) ?? []).map(read))

  function keep(next: T[]) {
    records.value = next.map(read)
    store(key, next)
  }

  return {
    get records() {
      return records.value
    },
    add: (record: T) => keep(distinct([record, ...records.value], id).slice(0, most)),
    remove: (gone: T[keyof T]) => keep(records.value.filter((record) => record[id] !== gone)),
  }
}
