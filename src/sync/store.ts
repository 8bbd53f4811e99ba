import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import type { Report } from './area'
import type { ListAnswer } from './ask'

/** As many rows as can be made ready without holding up a page. */
const ROWS_AT_ONCE = 500

/** Stores a slice of changes: rows marked as deleted go, the others replace those of the same keys. */
export const storeChanges = (table: string, key: string, { dropClosed = false } = {}) =>
  (rows: object[]) => DBUtils.tableHandle(rows, table, key, true, dropClosed)

/** Puts these rows in the place of the whole table. Readers see the old rows or the new ones, never a part. */
export async function replaceTable(table: string, key: string, rows: readonly object[]): Promise<void> {
  await within(undefined, async (transaction) => {
    await DBUtils.sql.remove(table, transaction)
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await DBUtils.saveRecords(table, key, rows.slice(start, start + ROWS_AT_ONCE), transaction)
    }
  })
}

export async function allRows<Row>(answer: ListAnswer<Row>): Promise<Row[]> {
  const all: Row[] = []
  await answer.eachSlice((rows) => Promise.resolve(all.push(...rows)))
  return all
}

export const noReport: Report = () => undefined
