import type { StatementResult, Transaction } from '@shell'
import { within } from './connection'
import { statements } from './statements'

/** Adds the columns that the table lacks, and leaves only their names in the given list. */
export function updateTableColumns(table: string, columns: string[], handle?: Transaction): Promise<void> {
  return within(handle, async (transaction) => {
    const [known] = await transaction.run([statements.columns(table)])
    if (!known!.rows.length) return
    columns.splice(0, columns.length, ...missingColumns(columns, known!))
    await transaction.run(columns.map((column) => statements.addColumn(table, column)))
  })
}

/** The names that are not among the table's columns, each once; their letter case makes no difference. */
export function missingColumns(names: Iterable<string>, known?: StatementResult): string[] {
  const seen = new Set(known?.rows.map(({ name }) => String(name).toLowerCase()))
  return [...names].filter((name) => {
    const isMissing = !seen.has(name.toLowerCase())
    seen.add(name.toLowerCase())
    return isMissing
  })
}
