/*
 * Runs the basic operations on tables, each either in the transaction given as `handle` or
 * directly on the open database. Statements come from `sqlStatements` and
 * `createInsertStatements`; `run` sends a single one, and `read` adds the conversion of stored
 * values. `insert` sends many at once and sorts the rows by their outcome. `create` needs several
 * steps, so it opens a transaction of its own if it gets none.
 */
import type { SqlValue, Statement, StatementResult, Transaction } from '@shell'
import { requireDatabase, runInTransaction } from './connection'
import { type RowInsertion, createInsertStatements, sqlStatements } from './statements'
import { DBRowsToArray } from './values'

export interface InsertResult<Row> {
  result: { success: Row[]; errors: { message: string; code?: number }[]; status: 200 }
  status: 200
}

/** In ms. */
const MAX_CREATION_TIME = 5000

const asList = <Row>(rows: Row | readonly Row[]): readonly Row[] => (Array.isArray(rows) ? rows : [rows as Row])

async function run(statement: Statement, handle?: Transaction): Promise<StatementResult> {
  const [result] = await (handle ?? requireDatabase()).run([statement])
  return result!
}

/** Returns no rows for a table that doesn't exist yet. */
async function read<Row>(statement: Statement, handle?: Transaction): Promise<Row[]> {
  try {
    return DBRowsToArray<Row>((await run(statement, handle)).rows)
  } catch (error) {
    // Just a missing table counts as empty; other errors go on to the caller.
    if (error instanceof Error && error.message.includes('no such table')) return []
    throw error
  }
}

/**
 * Inserts rows, and reports those that can't be stored in `errors`. For records that a user made, use `saveRecords`.
 */
async function insert<Row extends object>(
  table: string,
  rows: Row | readonly Row[] | null | undefined,
  handle?: Transaction,
): Promise<InsertResult<Row>> {
  if (rows === null || rows === undefined) throw new Error('execute insert failure, param2 is null or undefined')
  const attempts = createInsertStatements(table, asList(rows))
  // Refused rows have no statement and are left out here, so `results` can be shorter than
  // `attempts`.
  const ready = attempts.flatMap(({ statement }) => statement ?? [])
  // Without `continueOnError`, a refused row would keep the later ones from being stored.
  const results = await (handle ?? requireDatabase()).run(ready, { continueOnError: true })
  return { result: { ...outcome(attempts, results.values()), status: 200 }, status: 200 }
}

/**
 * Matches results to attempts by order. An attempt without a statement takes no result: if the
 * second of three was refused, the third gets the second result.
 */
function outcome<Row>(attempts: readonly RowInsertion<Row>[], results: Iterator<StatementResult>) {
  const success: Row[] = []
  const errors: InsertResult<Row>['result']['errors'] = []
  for (const { rows, statement, refusal } of attempts) {
    const { error, valueListErrors } = (statement && (results.next().value as StatementResult)) ?? {
      error: refusal,
    }
    rows.forEach((row, index) => {
      // `error` concerns all rows of the attempt, `valueListErrors` single rows by their place in
      // it.
      const reason = error ?? valueListErrors?.get(index)
      if (reason) errors.push(reason)
      else success.push(row)
    })
  }
  return { success, errors }
}

/** Throws an error without a message if the work takes longer than `MAX_CREATION_TIME`. */
async function inTime(work: Promise<unknown>): Promise<void> {
  // The race ends the waiting, not the work itself, which may still finish later. In `create`, the
  // error then leads to a rollback, unless the caller gave the transaction and has to do that.
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error()), MAX_CREATION_TIME)
  })
  await Promise.race([work, tooLate]).finally(() => clearTimeout(timer))
}

async function create<Row extends object>(
  table: string,
  columns: readonly string[],
  rows?: Row | readonly Row[] | null,
  handle?: Transaction,
): Promise<void> {
  if (!Array.isArray(columns)) throw new Error('execute create failure, params2 type not is Array')
  await runInTransaction(handle, async (transaction) => {
    // Waits until the transaction has its turn. This may take long, and doesn't count as time of the creation.
    await transaction.run([])
    const creation = run(sqlStatements.create(table, columns), transaction)
    // Creating the table and inserting the rows share one time limit.
    await inTime(rows ? creation.then(() => insert(table, rows, transaction)) : creation)
  })
}

export const sql = {
  /** Returns a transaction. All operations that get it as `handle` take effect together. */
  executeSQL: async (handle?: Transaction): Promise<Transaction> => handle ?? requireDatabase().transaction(),
  create,
  insert,
  select: async <Row = Record<string, unknown>>(table: string, condition?: object | null, handle?: Transaction) =>
    read<Row>(sqlStatements.select(table, condition), handle),
  async update(table: string, record: object, condition?: object | null, handle?: Transaction) {
    if (!record) throw new Error('execute update failure, param2 is null or undefined')
    return run(sqlStatements.update(table, record, condition), handle)
  },
  // Being `async`, it turns an error from building the statement, such as a refused condition,
  // into a rejected promise. Unlike `select`, it fails if the table doesn't exist.
  delete: async (table: string, condition?: object | null, handle?: Transaction) =>
    run(sqlStatements.delete(table, condition), handle),
  remove: async (table: string, handle?: Transaction) => run(sqlStatements.drop(table), handle),
  // Returns the rows in their stored form, for example 'boolean:[1]' for true.
  execute: async (text: string, values?: readonly SqlValue[] | null, handle?: Transaction) =>
    run({ sql: text, values: values ?? [] }, handle),
  like: async <Row = Record<string, unknown>>(table: string, search?: object | null, handle?: Transaction) =>
    read<Row>(sqlStatements.like(table, search), handle),
}
