import { sql } from './sql'

/** Nothing was ever written to the table, or to the column. */
export const isNeverStored = (error: unknown): boolean =>
  error instanceof Error && /no such (table|column)/.test(error.message)

/** What was never stored needs no deletion. */
export async function deleteStored(table: string, condition: object) {
  try {
    await sql.delete(table, condition)
  } catch (error) {
    if (!isNeverStored(error)) throw error
  }
}
