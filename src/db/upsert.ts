import type { Statement, Transaction } from '@shell'
import { isSet } from '@/utils/flags'
import { COLUMNS_MOST, columnsOf, missingColumns } from './columns'
import { connection, within } from './connection'
import { storable, tellLeftOut, without } from './names'
import { deleteStored } from './neverStored'
import { sql } from './sql'
import { insertions, statements } from './statements'
import { storedForms } from './values'

const BATCH_SIZE = 999

const valueOf = (row: object, field: string) => (row as Record<string, unknown>)[field]
/** The same for all values that the database takes for the same key. */
const keyOf = (row: object, keyColumn: string) => String(storedForms(valueOf(row, keyColumn))[0])

/** Which rows of a server's list are not for storing. */
export interface Omissions {
  dropDeleted?: boolean
  dropClosed?: boolean
  keepDuplicates?: boolean
}

/** Puts the list itself in order, the rows with the most fields first, and takes the dropped ones out of it. */
export function prepareRows<Row extends object>(
  rows: Row[],
  keyColumn: string,
  { dropDeleted = false, dropClosed = false, keepDuplicates = false }: Omissions,
): { prepared: Row[]; dropped: Row[] } {
  sortRichestFirst(rows)
  const dropped = takeOut(
    rows,
    (row) => (dropDeleted && isSet(valueOf(row, 'IsDeleted'))) || (dropClosed && isSet(valueOf(row, 'IsClosed'))),
  )
  return { prepared: keepDuplicates ? [...rows] : firstOfEachKey(rows, keyColumn), dropped }
}

/**
 * Stores a list of the server: its rows replace the stored ones of the same keys. The list itself is put in order, the
 * rows with the most fields first, and loses the dropped ones. Answers what was stored.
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
  const { prepared, dropped } = prepareRows(rows, keyColumn, { dropDeleted, dropClosed, keepDuplicates })
  if (dropped.length) await deleteDropped(table, keyColumn, dropped)
  const replaced = new Set<string>()
  for (let start = 0; start < prepared.length; start += BATCH_SIZE) {
    const batch = prepared.slice(start, start + BATCH_SIZE)
    // Rows that share a key may lie in several batches: only the first of these deletes what was stored before.
    const replacing = batch.filter((row) => !replaced.has(keyOf(row, keyColumn)))
    if (!(await storeAtOnce(table, keyColumn, batch, replacing))) {
      await within(undefined, async (transaction) => {
        const { room, fitted } = await makeRoom(table, keyColumn, batch, replacing, transaction)
        await transaction.run(room)
        await sql.insert(table, fitted, transaction)
      })
    }
    for (const row of replacing) replaced.add(keyOf(row, keyColumn))
  }
  return prepared
}

/** One row of each group has the columns of all, unless the rows have to vote. */
function plainSamples(samples: readonly object[]): readonly object[] | null {
  const names = new Set(samples.flatMap(Object.keys))
  const isPlain =
    names.size <= COLUMNS_MOST && new Set(Array.from(names, (name) => name.toLowerCase())).size === names.size
  return isPlain ? samples : null
}

/** The database refuses statements with this code: a column is missing, or more is wrong than single rows. */
const REFUSED = 1

/**
 * Nearly always the table has all columns already, and one message does it: long lists come in a hundred batches, and
 * the database would stand still while the page, busy with the next one, is to say that it may commit. Answers false,
 * with nothing changed, where the table has to grow first or refuses more than single rows.
 */
async function storeAtOnce(
  table: string,
  keyColumn: string,
  rows: readonly object[],
  replacing: readonly object[],
): Promise<boolean> {
  const groups = insertions(table, rows)
  const columns = columnsOf(plainSamples(groups.map((group) => group.rows[0]!)) ?? rows.map(storable))
  const room = [statements.create(table, columns), ...replacement(table, keyColumn, replacing)]
  const inserts = groups.flatMap(({ statement }) => statement ?? [])
  try {
    await connection().run([...room, ...inserts])
    return true
  } catch (error) {
    if ((error as { code?: number }).code === REFUSED) return false
    throw error
  }
}

/** Stores what a user made: every record, in place of the stored ones of the same keys, or it fails. */
export async function saveRecords<Row extends object>(
  table: string,
  keyColumn: string,
  rows: Row | readonly Row[],
  handle?: Transaction,
): Promise<void> {
  const records: readonly object[] = Array.isArray(rows) ? rows : [rows]
  if (!records.length) return
  await within(handle, async (transaction) => {
    const { room, fitted } = await makeRoom(table, keyColumn, records, records, transaction)
    await transaction.run([...room, ...fitted.map((record) => statements.insert(table, record))])
  })
}

/** Keeps a record in place of the stored ones that meet the condition, and of the one with its key. */
export const saveInPlaceOf = (where: object, table: string, keyColumn: string, record: object) =>
  within(undefined, async (transaction) => {
    await saveRecords(table, keyColumn, record, transaction)
    const replaced = (await sql.select<object>(table, where, transaction)).map((row) => valueOf(row, keyColumn))
    const keys = replaced.filter((key) => key !== valueOf(record, keyColumn))
    if (keys.length) await sql.delete(table, { [keyColumn]: keys }, transaction)
  })

/**
 * What gives the table the columns of the rows, and takes out the stored rows that some of them replace; and the rows as
 * they fit into it.
 */
async function makeRoom(
  table: string,
  keyColumn: string,
  rows: readonly object[],
  replacing: readonly object[],
  transaction: Transaction,
): Promise<{ room: Statement[]; fitted: readonly object[] }> {
  const columns = columnsOf(rows)
  const [, known] = await transaction.run([statements.create(table, columns), statements.columns(table)])
  const added = missingColumns(columns, known).slice(0, Math.max(0, COLUMNS_MOST - known!.rows.length))
  const room = [
    ...added.map((column) => statements.addColumn(table, column)),
    ...replacement(table, keyColumn, replacing),
  ]
  const surplus = missingColumns(missingColumns(new Set(rows.flatMap(Object.keys)), known), {
    rows: added.map((name) => ({ name })),
  })
  if (!surplus.length) return { room, fitted: rows }
  tellLeftOut(surplus)
  return { room, fitted: rows.map((row) => without(row, surplus)) }
}

function replacement(table: string, keyColumn: string, replacing: readonly object[]): Statement[] {
  const keys = replacing.map((row) => valueOf(row, keyColumn))
  return [statements.index(table, keyColumn), ...(keys.length ? [statements.delete(table, { [keyColumn]: keys })] : [])]
}

const deleteDropped = (table: string, keyColumn: string, dropped: readonly object[]) =>
  deleteStored(table, { [keyColumn]: dropped.map((row) => valueOf(row, keyColumn)) })

function sortRichestFirst(rows: object[]) {
  const sizes = new Map(rows.map((row) => [row, Object.keys(row).length]))
  rows.sort((one, other) => sizes.get(other)! - sizes.get(one)!)
}

/** Removes the rows from the list itself and answers them. */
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
