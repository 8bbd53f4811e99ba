import type { StatementResult, Transaction } from '@shell'
import { runInTransaction } from './connection'
import { canBeColumn } from './names'
import { sqlStatements } from './statements'

/**
 * Adds missing columns to a table. Afterwards the list `columns` holds only the names of the added ones. Does nothing
 * if the table doesn't exist.
 */
export function updateTableColumns(table: string, columns: string[], handle?: Transaction): Promise<void> {
  return runInTransaction(handle, async (transaction) => {
    const [tableColumns] = await transaction.run([sqlStatements.columns(table)])
    if (!tableColumns!.rows.length) return
    columns.splice(0, columns.length, ...missingColumns(columns, tableColumns))
    await transaction.run(columns.map((column) => sqlStatements.addColumn(table, column)))
  })
}

/** The most columns in a table. The database allows twice as many; real records have less than a hundred fields. */
export const MAX_COLUMNS = 1000

/** Puts the most frequent spelling of each name first. It becomes the name of the column, by which pages find it. */
function spelledByMost(names: Set<string>, rows: readonly object[]): Iterable<string> {
  if (new Set(Array.from(names, (name) => name.toLowerCase())).size === names.size) return names
  const counts = new Map<string, number>()
  for (const name of rows.flatMap(Object.keys)) counts.set(name, (counts.get(name) ?? 0) + 1)
  return [...names].sort((one, other) => counts.get(other)! - counts.get(one)!)
}

/**
 * The columns that the rows need. If there are too many, the most frequent stay; a row with many fields then counts
 * less.
 */
export function columnsForRows(rows: readonly object[]): string[] {
  const columns = missingColumns(spelledByMost(new Set(rows.flatMap(Object.keys)), rows))
  if (columns.length <= MAX_COLUMNS) return columns
  const votes = new Map<string, number>()
  for (const names of rows.map(Object.keys)) {
    for (const name of names) votes.set(name.toLowerCase(), (votes.get(name.toLowerCase()) ?? 0) + 1 / names.length)
  }
  const votesFor = (name: string) => votes.get(name.toLowerCase())!
  return columns.sort((one, other) => votesFor(other) - votesFor(one)).slice(0, MAX_COLUMNS)
}

/** The names that can become columns and that the table lacks, each once. Ignores letter case. */
export function missingColumns(names: Iterable<string>, tableColumns?: Pick<StatementResult, 'rows'>): string[] {
  const seen = new Set(tableColumns?.rows.map(({ name }) => String(name).toLowerCase()))
  return [...names].filter((name) => {
    const isMissing = !seen.has(name.toLowerCase()) && canBeColumn(name)
    seen.add(name.toLowerCase())
    return isMissing
  })
}
