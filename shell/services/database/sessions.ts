import type { StatementError, Statement, StatementResult } from '../../types'
import { runInNextTask } from '../../tasks'
import { DatabaseError, type DatabaseConnection } from './connection'
import { DATABASE_DISK_FULL_CODE, type DatabaseRequest, DATABASE_FILE_ERROR_CODE } from './protocol'

/**
 * SQLite's codes for the errors of a single statement: its syntax, size, constraints, types or placeholders. Any other
 * error undoes the whole transaction.
 */
const REFUSALS = new Set([1, 18, 19, 20, 25])

interface OpenTransaction {
  session: DatabaseSession
  /** The error that undid the transaction before its end, such as a full disk. */
  failure?: unknown
}

interface Job {
  session: DatabaseSession
  /** Absent for statements that run in a transaction of their own. */
  transaction?: OpenTransaction
  work(): StatementResult[]
  resolve(results: StatementResult[]): void
  reject(error: unknown): void
}

/** Lets several sessions use one connection. While a session has an open transaction, the others wait. */
export class SessionQueue {
  private holder: OpenTransaction | null = null
  private waiting: Job[] = []

  /** `makeRoom` is called when the disk is full, before the statements are run again. */
  constructor(
    public connection: DatabaseConnection,
    private readonly makeRoom = () => {},
  ) {}

  /** Rejects all waiting requests and gives up the open transaction, as the files are closed. */
  abandon(failure: Error) {
    if (this.holder) this.holder.failure = failure
    this.holder = null
    for (const { reject } of this.waiting.splice(0)) reject(failure)
  }

  /** Whether a transaction is open or a request waits. */
  isBusy = () => this.holder !== null || this.waiting.length > 0

  connect(): DatabaseSession {
    return new DatabaseSession(this)
  }

  run(session: DatabaseSession, statements: readonly Statement[], each: boolean, transaction?: OpenTransaction) {
    return this.enqueue(session, transaction, () =>
      transaction ? this.continue(transaction, statements, each) : this.runWhole(statements, each),
    )
  }

  end(transaction: OpenTransaction, how: 'commit' | 'rollback') {
    return this.enqueue(transaction.session, transaction, () => {
      if (transaction.failure && how === 'commit') throw transaction.failure
      if (transaction === this.holder) {
        this.holder = null
        if (how === 'commit') this.commit()
        else this.undo()
      }
      return []
    })
  }

  /** Ends a session and undoes its open transaction. Statements that it has sent outside of transactions still run. */
  leave(session: DatabaseSession) {
    this.finish()
    this.waiting = this.waiting.filter((job) => job.session !== session || !job.transaction)
    if (this.holder?.session === session) {
      this.holder = null
      this.undo()
    }
    this.work()
  }

  private enqueue(session: DatabaseSession, transaction: OpenTransaction | undefined, work: Job['work']) {
    return new Promise<StatementResult[]>((resolve, reject) => {
      this.waiting.push({ session, transaction, work, resolve, reject })
      this.work()
    })
  }

  /** Runs all waiting requests now, except those that an open transaction holds up. */
  finish() {
    while (this.step()) {
      /* `step` has run the next request. */
    }
  }

  /**
   * Runs one request in each task: results are sent at the end of a task, and their receivers can go on in the
   * meantime.
   */
  private work() {
    if (this.step() && this.waiting.length) runInNextTask(() => this.work())
  }

  private step(): boolean {
    const next = this.waiting.findIndex(({ transaction }) => !this.holder || transaction === this.holder)
    const [job] = next < 0 ? [] : this.waiting.splice(next, 1)
    if (!job) return false
    try {
      job.resolve(job.work())
    } catch (error) {
      job.reject(error)
    }
    return true
  }

  private runWhole(statements: readonly Statement[], each: boolean): StatementResult[] {
    try {
      return this.runOnce(statements, each)
    } catch (error) {
      if (!hasCode(error, DATABASE_DISK_FULL_CODE)) throw error
      this.makeRoom()
      return this.runOnce(statements, each)
    }
  }

  private runOnce(statements: readonly Statement[], each: boolean): StatementResult[] {
    this.connection.run({ sql: 'BEGIN' })
    try {
      const results = this.runAll(statements, each)
      this.connection.run({ sql: 'COMMIT' })
      return results
    } catch (error) {
      this.undo()
      throw error
    }
  }

  private continue(transaction: OpenTransaction, statements: readonly Statement[], each: boolean): StatementResult[] {
    if (transaction.failure) throw transaction.failure
    if (!this.holder) {
      this.connection.run({ sql: 'BEGIN' })
      this.holder = transaction
    }
    this.connection.run({ sql: 'SAVEPOINT run' })
    try {
      const results = this.runAll(statements, each)
      this.connection.run({ sql: 'RELEASE run' })
      return results
    } catch (error) {
      if (isRefusal(error) && this.connection.isInTransaction()) {
        this.connection.run({ sql: 'ROLLBACK TO run' })
        this.connection.run({ sql: 'RELEASE run' })
      } else {
        transaction.failure = error
        this.holder = null
        this.undo()
      }
      throw error
    }
  }

  private runAll(statements: readonly Statement[], each: boolean): StatementResult[] {
    return statements.map((statement) => {
      try {
        return statement.valueLists ? this.repeat(statement.sql, statement.valueLists) : this.connection.run(statement)
      } catch (error) {
        if (!each || !isRefusal(error)) throw error
        return { rows: [], changes: 0, error: refusal(error) }
      }
    })
  }

  private repeat(sql: string, lists: NonNullable<Statement['valueLists']>): StatementResult {
    const valueListErrors: StatementResult['valueListErrors'] = new Map()
    const result = this.connection.repeat(sql, lists, (index, error) => {
      if (!isRefusal(error)) throw error
      valueListErrors.set(index, refusal(error))
    })
    return valueListErrors.size ? { ...result, valueListErrors } : result
  }

  private commit() {
    try {
      this.connection.run({ sql: 'COMMIT' })
    } catch (error) {
      this.undo()
      throw error
    }
  }

  private undo() {
    if (this.connection.isInTransaction()) this.connection.run({ sql: 'ROLLBACK' })
  }
}

function isRefusal(error: unknown): error is DatabaseError {
  return error instanceof DatabaseError && REFUSALS.has(error.code & 0xff)
}

const hasCode = (error: unknown, code: number) => error instanceof DatabaseError && (error.code & 0xff) === code

const refusal = ({ message, code }: DatabaseError): StatementError => ({ message, code })

/** One web view's use of the database. */
export class DatabaseSession {
  private readonly transactions = new Map<number, OpenTransaction>()

  constructor(private readonly queue: SessionQueue) {}

  handle(request: DatabaseRequest): Promise<StatementResult[]> {
    if ('end' in request) {
      const transaction = this.transaction(request.transaction)
      this.transactions.delete(request.transaction)
      return this.queue.end(transaction, request.end)
    }
    const { statements, each = false, transaction } = request
    return this.queue.run(this, statements, each, transaction === undefined ? undefined : this.transaction(transaction))
  }

  close() {
    this.queue.leave(this)
  }

  private transaction(id: number): OpenTransaction {
    const known = this.transactions.get(id)
    if (known) return known
    const transaction = { session: this }
    this.transactions.set(id, transaction)
    return transaction
  }
}

/** Notices when the files of the database are closed or removed. */
export interface DatabaseFileWatch {
  /**
   * Opens the files again if they are closed, and resolves when they are open. Returns undefined if they are open
   * already.
   */
  reopenIfClosed(): Promise<void> | undefined
  /** Throws when the browser has removed the files: what was written to them is lost. */
  requireFiles(): Promise<void>
}

const hasWritten = (request: DatabaseRequest, results: StatementResult[]) =>
  'end' in request
    ? request.end === 'commit'
    : request.transaction === undefined && results.some(({ changes }) => changes)

/** Runs the requests that come through the port. Returns a function that closes the port and its session. */
export function serveDatabasePort(port: MessagePort, queue: SessionQueue, files?: DatabaseFileWatch): () => void {
  const session = queue.connect()

  async function work(request: DatabaseRequest): Promise<StatementResult[]> {
    const opening = files?.reopenIfClosed()
    // Waits only if necessary, so that requests keep their order.
    if (opening) await opening
    try {
      const results = await session.handle(request)
      if (files && hasWritten(request, results)) await files.requireFiles()
      return results
    } catch (error) {
      // The browser may have closed the files during the request.
      if (hasCode(error, DATABASE_FILE_ERROR_CODE) && files?.reopenIfClosed())
        throw new Error('The browser has closed the database', { cause: error })
      throw error
    }
  }

  port.onmessage = ({ data }: MessageEvent<DatabaseRequest>) => {
    work(data).then(
      (results) => port.postMessage({ id: data.id, results }),
      (error: unknown) => port.postMessage({ id: data.id, ...describe(error) }),
    )
  }
  return () => {
    session.close()
    port.close()
  }
}

function describe(error: unknown): { error: Error; code: number } {
  return {
    error: new Error(error instanceof Error ? error.message : String(error)),
    code: error instanceof DatabaseError ? error.code : 0,
  }
}
