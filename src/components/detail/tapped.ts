import { leaveForTap, takeFromTap } from '../handOver'

const KEY = 'tappedRecord'

/** A list hands over the row that was tapped: the record's page shows what is in it until it has more. */
export const handOverRow = (id: string, row: object) => leaveForTap(KEY, { id, row })

/** Null on a page that was opened from elsewhere: what the row said may be past by then. */
export function tappedRow<Row extends object>(id: string): Row | null {
  const tapped = takeFromTap<{ id: string; row: Row }>(KEY)
  return tapped?.id === id ? tapped.row : null
}
