import type { Database, StatementRunOptions, Statement, StatementResult, Transaction } from '../../types'
import { runInNextTask } from '../../tasks'
import { phoneClearedError, phoneFullError } from '../fullPhone'
import {
  type DatabaseResponse,
  DATABASE_FILES_REMOVED_CODE,
  DATABASE_DISK_FULL_CODE,
  type DatabaseRequest,
} from './protocol'

type Content = DatabaseRequest extends infer Each ? (Each extends { id: number } ? Omit<Each, 'id'> : never) : never
type Send = (content: Content) => Promise<StatementResult[]>

function explain({ error, code }: Extract<DatabaseResponse, { code: number }>): Error {
  if (code === DATABASE_FILES_REMOVED_CODE) return phoneClearedError(error)
  return (code & 0xff) === DATABASE_DISK_FULL_CODE ? phoneFullError(error) : error
}

/**
 * A database whose statements go through the port to the database worker. `onFailure` is called with each error, too.
 */
export function createDatabaseClient(port: MessagePort, onFailure?: (error: Error) => void): Database {
  const waiting = new Map<number, { resolve(results: StatementResult[]): void; reject(error: Error): void }>()
  let lastId = 0
  const send: Send = (content) =>
    new Promise((resolve, reject) => {
      const id = ++lastId
      waiting.set(id, { resolve, reject })
      port.postMessage({ ...content, id })
    })
  port.onmessage = ({ data }: MessageEvent<DatabaseResponse>) => {
    const request = waiting.get(data.id)
    waiting.delete(data.id)
    if ('results' in data) return request?.resolve(data.results)
    const error = Object.assign(explain(data), { code: data.code })
    onFailure?.(error)
    request?.reject(error)
  }
  return {
    run: (statements, options) => send({ statements, each: options?.continueOnError }),
    transaction: () => new PortTransaction(++lastId, send),
  }
}

class PortTransaction implements Transaction {
  readonly committed: Promise<void>
  private settle!: { resolve(): void; reject(error: unknown): void }
  private running = 0
  private ended = false

  constructor(
    private readonly id: number,
    private readonly send: Send,
  ) {
    this.committed = new Promise((resolve, reject) => {
      this.settle = { resolve, reject }
    })
  }

  async run(statements: readonly Statement[], options?: StatementRunOptions): Promise<StatementResult[]> {
    if (this.ended) throw new Error('The transaction has ended: it waits for nothing but its own statements')
    this.running++
    try {
      return await this.send({ statements, each: options?.continueOnError, transaction: this.id })
    } finally {
      this.running--
      // Commits later, as the caller may go on with another statement.
      runInNextTask(() => this.commitWhenIdle())
    }
  }

  async rollback() {
    if (this.ended) throw new Error("The transaction has ended and can't be undone")
    this.ended = true
    this.committed.catch(() => undefined)
    this.settle.reject(new Error('The transaction was undone'))
    await this.send({ end: 'rollback', transaction: this.id })
  }

  private commitWhenIdle() {
    if (this.running || this.ended) return
    this.ended = true
    this.send({ end: 'commit', transaction: this.id }).then(() => this.settle.resolve(), this.settle.reject)
  }
}
