import { DBUtils } from '@/db'
import { columnsForRows } from '@/db/columns'
import { runInTransaction } from '@/db/connection'
import type { ReportProgress } from './area'

/** Rows that are inserted together; more would hold up the page. */
const ROWS_AT_ONCE = 500

/**
 * Returns a function that stores changed rows: deletes those that are marked as deleted (with `dropClosed` also closed
 * ones), replaces the others by their key, and returns the rows that are left.
 */
export const createChangedRowsWriter =
  (table: string, key: string, { dropClosed = false } = {}) =>
  async <Row extends object>(rows: Row[]): Promise<Row[]> => {
    await DBUtils.tableHandle(rows, table, key, true, dropClosed)
    return rows
  }

/** Deletes from each table the rows whose column `key` holds one of the ids. */
export async function deleteRowsByIds(tables: readonly string[], key: string, ids: readonly string[]): Promise<void> {
  for (const table of tables)
    await createChangedRowsWriter(table, key)(ids.map((id) => ({ [key]: id, IsDeleted: true })))
}

/**
 * Deletes the rows whose column `owner` holds one of the `ids`, then stores `rows`. So rows that the server no longer
 * has disappear.
 */
export async function replaceRowsOfOwners(
  table: string,
  key: string,
  { owner, ids }: { owner: string; ids: readonly string[] },
  rows: object[],
): Promise<void> {
  await deleteRowsByIds([table], owner, ids)
  await createChangedRowsWriter(table, key)(rows)
}

/** The addresses of pictures in a column, without empty ones. */
export const pictureAddressesInColumn = <Row extends object>(rows: readonly Row[], column: keyof Row): string[] =>
  rows.flatMap((row) => (row[column] ? [String(row[column])] : []))

/** Returns a function that stores changed rows, and returns the addresses of their pictures. */
export const createRowWriterReturningPictures =
  <Row extends object>(table: string, key: string, column: keyof Row & string) =>
  async (rows: Row[]) =>
    pictureAddressesInColumn(await createChangedRowsWriter(table, key)(rows), column)

/** Replaces all rows of the table. Readers see the old rows or the new ones, never a part. */
export async function replaceTableRows(table: string, rows: readonly object[]): Promise<void> {
  const columns = columnsForRows(rows)
  await runInTransaction(undefined, async (transaction) => {
    await DBUtils.sql.remove(table, transaction)
    if (rows.length) await DBUtils.sql.create(table, columns, null, transaction)
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await DBUtils.sql.insert(table, rows.slice(start, start + ROWS_AT_ONCE), transaction)
    }
  })
}

export const ignoreProgress: ReportProgress = () => undefined
