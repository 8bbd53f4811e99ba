import { sql } from './sql'

/** Whether a query failed because its table or column doesn't exist: nothing was ever stored in it. */
export const isMissingTableOrColumn = (error: unknown): boolean =>
  error instanceof Error && /no such (table|column)/.test(error.message)

/** Deletes rows. Does nothing if the table or column doesn't exist yet. */
export async function deleteRowsIfStored(table: string, condition: object) {
  try {
    await sql.delete(table, condition)
  } catch (error) {
    if (!isMissingTableOrColumn(error)) throw error
  }
}
