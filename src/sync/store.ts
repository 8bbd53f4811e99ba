import { DBUtils } from '@/db'
import { columnsOf } from '@/db/columns'
import { within } from '@/db/connection'
import type { Report } from './area'

/** As many rows as can be made ready without holding up a page. */
const ROWS_AT_ONCE = 500

/**
 * Stores a slice of changes: rows marked as deleted go, the others replace those of the same keys. Answers the rows
 * that are left.
 */
export const storeChanges =
  (table: string, key: string, { dropClosed = false } = {}) =>
  async <Row extends object>(rows: Row[]): Promise<Row[]> => {
    await DBUtils.tableHandle(rows, table, key, true, dropClosed)
    return rows
  }

/** Takes from the tables what belongs to these records. */
export async function removeRecords(tables: readonly string[], key: string, ids: readonly string[]): Promise<void> {
  for (const table of tables) await storeChanges(table, key)(ids.map((id) => ({ [key]: id, IsDeleted: true })))
}

/** Rows that belong to records: these records may have fewer of them than before. */
export async function replaceParts(
  table: string,
  key: string,
  { owner, ids }: { owner: string; ids: readonly string[] },
  rows: object[],
): Promise<void> {
  await removeRecords([table], owner, ids)
  await storeChanges(table, key)(rows)
}

/** The addresses of pictures in a column. */
export const addressesIn = <Row extends object>(rows: readonly Row[], column: keyof Row): string[] =>
  rows.flatMap((row) => (row[column] ? [String(row[column])] : []))

/** The same for rows that name a picture: answers the addresses of those that were stored. */
export const storePictured =
  <Row extends object>(table: string, key: string, column: keyof Row & string) =>
  async (rows: Row[]) =>
    addressesIn(await storeChanges(table, key)(rows), column)

/** Puts these rows in the place of the whole table. Readers see the old rows or the new ones, never a part. */
export async function replaceTable(table: string, rows: readonly object[]): Promise<void> {
  const columns = columnsOf(rows)
  await within(undefined, async (transaction) => {
    await DBUtils.sql.remove(table, transaction)
    if (rows.length) await DBUtils.sql.create(table, columns, null, transaction)
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await DBUtils.sql.insert(table, rows.slice(start, start + ROWS_AT_ONCE), transaction)
    }
  })
}

export const noReport: Report = () => undefined
