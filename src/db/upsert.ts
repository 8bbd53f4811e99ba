import type { Statement, Transaction } from '@shell'
import { isTrueFlag } from '@/utils/flags'
import { MAX_COLUMNS, columnsForRows, missingColumns } from './columns'
import { requireDatabase, runInTransaction } from './connection'
import { withoutInvalidFields, logOmittedFields, withoutFields } from './names'
import { deleteRowsIfStored } from './neverStored'
import { sql } from './sql'
import { createInsertStatements, sqlStatements } from './statements'
import { matchingStoredValues } from './values'

const BATCH_SIZE = 999

const valueOf = (row: object, field: string) => (row as Record<string, unknown>)[field]
/** The key of a row as text. A number and its text, which the database treats as the same key, have the same result. */
const keyOf = (row: object, keyColumn: string) => String(matchingStoredValues(valueOf(row, keyColumn))[0])

/**
 * Which rows of a list from the server are stored. Of several rows with the same key, one is stored, unless
 * `keepDuplicates` is set.
 */
export interface RowSelection {
  dropDeleted?: boolean
  dropClosed?: boolean
  keepDuplicates?: boolean
}

/**
 * Selects the rows to store. Also sorts the list `rows` itself, most fields first, and removes the dropped rows from
 * it.
 */
export function selectRowsToStore<Row extends object>(
  rows: Row[],
  keyColumn: string,
  { dropDeleted = false, dropClosed = false, keepDuplicates = false }: RowSelection,
): { prepared: Row[]; dropped: Row[] } {
  sortRichestFirst(rows)
  const dropped = takeOut(
    rows,
    (row) =>
      (dropDeleted && isTrueFlag(valueOf(row, 'IsDeleted'))) || (dropClosed && isTrueFlag(valueOf(row, 'IsClosed'))),
  )
  return { prepared: keepDuplicates ? [...rows] : firstOfEachKey(rows, keyColumn), dropped }
}

/**
 * Stores a list from the server: its rows replace the stored rows with the same keys. Rows dropped as deleted or closed
 * are deleted from the table and removed from `rows`, which is also sorted, most fields first. Returns the rows to
 * store, even if the database has refused some.
 */
export async function tableHandle<Row extends object>(
  rows: Row[],
  table: string,
  keyColumn: string,
  dropDeleted = false,
  dropClosed = false,
  keepDuplicates = false,
): Promise<Row[]> {
  if (!Array.isArray(rows)) throw new Error('execute create failure, params type not is Array')
  const { prepared, dropped } = selectRowsToStore(rows, keyColumn, { dropDeleted, dropClosed, keepDuplicates })
  if (dropped.length) await deleteDropped(table, keyColumn, dropped)
  const replaced = new Set<string>()
  for (let start = 0; start < prepared.length; start += BATCH_SIZE) {
    const batch = prepared.slice(start, start + BATCH_SIZE)
    // Rows with the same key may be in several batches: only the first of these batches deletes the old rows.
    const replacing = batch.filter((row) => !replaced.has(keyOf(row, keyColumn)))
    if (!(await storeAtOnce(table, keyColumn, batch, replacing))) {
      await runInTransaction(undefined, async (transaction) => {
        const { room, fitted } = await makeRoom(table, keyColumn, batch, replacing, transaction)
        await transaction.run(room)
        await sql.insert(table, fitted, transaction)
      })
    }
    for (const row of replacing) replaced.add(keyOf(row, keyColumn))
  }
  return prepared
}

/**
 * Returns the samples if they suffice to choose the columns. Returns null if they have too many fields, or one field in
 * several spellings: the fields of all rows must be counted then.
 */
function plainSamples(samples: readonly object[]): readonly object[] | null {
  const names = new Set(samples.flatMap(Object.keys))
  const isPlain =
    names.size <= MAX_COLUMNS && new Set(Array.from(names, (name) => name.toLowerCase())).size === names.size
  return isPlain ? samples : null
}

/** The database's error code for a statement that it rejects as a whole, such as one with a missing column. */
const REFUSED = 1

/**
 * Stores a batch with a single message to the database. In a transaction of several messages, the database would have
 * to wait for the busy page after each. Returns false, with nothing changed, if the table lacks a column or the
 * database rejects a statement.
 */
async function storeAtOnce(
  table: string,
  keyColumn: string,
  rows: readonly object[],
  replacing: readonly object[],
): Promise<boolean> {
  const groups = createInsertStatements(table, rows)
  const columns = columnsForRows(plainSamples(groups.map((group) => group.rows[0]!)) ?? rows.map(withoutInvalidFields))
  const room = [sqlStatements.create(table, columns), ...replacement(table, keyColumn, replacing)]
  const inserts = groups.flatMap(({ statement }) => statement ?? [])
  try {
    await requireDatabase().run([...room, ...inserts])
    return true
  } catch (error) {
    if ((error as { code?: number }).code === REFUSED) return false
    throw error
  }
}

/** Stores records that a user made, in place of those with the same keys. Stores all of them or throws. */
export async function saveRecords<Row extends object>(
  table: string,
  keyColumn: string,
  rows: Row | readonly Row[],
  handle?: Transaction,
): Promise<void> {
  const records: readonly object[] = Array.isArray(rows) ? rows : [rows]
  if (!records.length) return
  await runInTransaction(handle, async (transaction) => {
    const { room, fitted } = await makeRoom(table, keyColumn, records, records, transaction)
    await transaction.run([...room, ...fitted.map((record) => sqlStatements.insert(table, record))])
  })
}

/** Stores a record and deletes the other stored records that meet the condition `where`. */
export const saveRecordReplacingOthers = (where: object, table: string, keyColumn: string, record: object) =>
  runInTransaction(undefined, async (transaction) => {
    await saveRecords(table, keyColumn, record, transaction)
    const replaced = (await sql.select<object>(table, where, transaction)).map((row) => valueOf(row, keyColumn))
    const keys = replaced.filter((key) => key !== valueOf(record, keyColumn))
    if (keys.length) await sql.delete(table, { [keyColumn]: keys }, transaction)
  })

/**
 * Creates the table if it is missing. Returns `room`, the statements to run before the rows are inserted, and `fitted`,
 * the rows without the fields that get no column.
 */
async function makeRoom(
  table: string,
  keyColumn: string,
  rows: readonly object[],
  replacing: readonly object[],
  transaction: Transaction,
): Promise<{ room: Statement[]; fitted: readonly object[] }> {
  const columns = columnsForRows(rows)
  const [, tableColumns] = await transaction.run([sqlStatements.create(table, columns), sqlStatements.columns(table)])
  const added = missingColumns(columns, tableColumns).slice(0, Math.max(0, MAX_COLUMNS - tableColumns!.rows.length))
  const room = [
    ...added.map((column) => sqlStatements.addColumn(table, column)),
    ...replacement(table, keyColumn, replacing),
  ]
  const surplus = missingColumns(missingColumns(new Set(rows.flatMap(Object.keys)), tableColumns), {
    rows: added.map((name) => ({ name })),
  })
  if (!surplus.length) return { room, fitted: rows }
  logOmittedFields(surplus)
  return { room, fitted: rows.map((row) => withoutFields(row, surplus)) }
}

function replacement(table: string, keyColumn: string, replacing: readonly object[]): Statement[] {
  const keys = replacing.map((row) => valueOf(row, keyColumn))
  return [
    sqlStatements.index(table, keyColumn),
    ...(keys.length ? [sqlStatements.delete(table, { [keyColumn]: keys })] : []),
  ]
}

const deleteDropped = (table: string, keyColumn: string, dropped: readonly object[]) =>
  deleteRowsIfStored(table, { [keyColumn]: dropped.map((row) => valueOf(row, keyColumn)) })

function sortRichestFirst(rows: object[]) {
  const sizes = new Map(rows.map((row) => [row, Object.keys(row).length]))
  rows.sort((one, other) => sizes.get(other)! - sizes.get(one)!)
}

/** Removes the matching rows from the list `rows` itself, and returns them. */
function takeOut<Row>(rows: Row[], isMeant: (row: Row) => boolean): Row[] {
  const taken: Row[] = []
  let kept = 0
  for (const row of rows) {
    if (isMeant(row)) taken.push(row)
    else rows[kept++] = row
  }
  rows.length = kept
  return taken
}

function firstOfEachKey<Row extends object>(rows: readonly Row[], keyColumn: string): Row[] {
  const seen = new Set<string>()
  return rows.filter((row) => {
    const key = keyOf(row, keyColumn)
    const isFirst = !seen.has(key)
    seen.add(key)
    return isFirst
  })
}
