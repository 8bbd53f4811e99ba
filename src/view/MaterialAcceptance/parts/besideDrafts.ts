import { NativeUtil } from '@/native'

/** What belongs to the draft of a batch, and has no place in its table, whose columns are given. */
export function besideDrafts<Value>(key: string) {
  const all = () => NativeUtil.storage<Record<string, Value>>(key) ?? {}
  return {
    of: (id: string): Value | undefined => all()[id],
    /** Without a value the batch has none any more. */
    keep(id: string, value?: Value) {
      const others = Object.entries(all()).filter(([known]) => known !== id)
      NativeUtil.storage(key, { ...Object.fromEntries(others), ...(value && { [id]: value }) })
    },
  }
}
