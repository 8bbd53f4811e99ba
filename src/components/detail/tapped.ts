import { NativeUtil } from '@/native'

const KEY = 'tappedRecord'

/** A list hands over the row that was tapped: the record's page shows what is in it until it has more. */
export const handOverRow = (id: string, row: object) => NativeUtil.session(KEY, { id, row })

export function tappedRow<Row extends object>(id: string): Row | null {
  const tapped = NativeUtil.session<{ id: string; row: Row }>(KEY)
  return tapped?.id === id ? tapped.row : null
}
