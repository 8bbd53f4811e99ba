import type { Database, KeyValueStore, SqlValue, Statement } from '../../types'
import type { Vault } from './vault'

const TABLE = 'CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY, value) WITHOUT ROWID'

interface StoreOptions {
  /** Encrypts the stored values of the keys in `secrets`; null when the browser can't keep an encryption key. */
  vault: Vault | null
  secrets: string[]
  /** Called when a value couldn't be stored: `set` doesn't wait, and can't throw. */
  onLoss: (error: unknown) => void
}

/** A key-value store in memory, whose changes are written to the database in the background. */
export class PersistentStore implements KeyValueStore {
  private readonly values = new Map<string, string>()
  private readonly unsaved = new Set<string>()
  private writing: Promise<unknown> = Promise.resolve()
  private nextSave: Promise<void> | null = null

  private constructor(
    private readonly database: Database,
    private readonly options: StoreOptions,
  ) {}

  static async load(database: Database, options: StoreOptions): Promise<PersistentStore> {
    const store = new PersistentStore(database, options)
    const [, entries] = await database.run([{ sql: TABLE }, { sql: 'SELECT key, value FROM entries' }])
    for (const { key, value } of entries!.rows) {
      const text = value instanceof Uint8Array ? await options.vault?.open(value) : value
      if (typeof text === 'string') store.values.set(String(key), text)
    }
    return store
  }

  get(key: string) {
    return this.values.get(key) ?? null
  }

  keys() {
    return [...this.values.keys()]
  }

  set(key: string, value: string) {
    this.change({ [key]: value })
  }

  remove(key: string) {
    this.change({ [key]: null })
  }

  clear() {
    this.change(Object.fromEntries(this.keys().map((key) => [key, null])))
  }

  async setAll(values: Record<string, string | null>) {
    const keys = Object.keys(values)
    const earlier = keys.map((key) => [key, this.get(key)] as const)
    for (const key of keys) this.put(key, values[key]!)
    try {
      await this.inTurn(() => this.write(keys))
    } catch (error) {
      for (const [key, value] of earlier) if (this.get(key) === values[key]) this.put(key, value)
      throw error
    }
  }

  /** Resolves when all changes so far are stored in the database. */
  flush(): Promise<void> {
    this.nextSave ??= this.inTurn(() => this.writeUnsaved())
    return this.nextSave
  }

  private change(values: Record<string, string | null>) {
    for (const [key, value] of Object.entries(values)) {
      this.put(key, value)
      this.unsaved.add(key)
    }
    this.flush().catch(this.options.onLoss)
  }

  private put(key: string, value: string | null) {
    if (value === null) this.values.delete(key)
    else this.values.set(key, value)
  }

  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = this.writing.then(work)
    this.writing = turn.catch(() => undefined)
    return turn
  }

  private async writeUnsaved() {
    this.nextSave = null
    const keys = [...this.unsaved]
    this.unsaved.clear()
    // Stores each value by itself: a long one for which there is no space must not keep the others out.
    const outcomes = await Promise.allSettled(keys.map((key) => this.write([key])))
    const failures = outcomes.flatMap((outcome, index) => {
      if (outcome.status === 'fulfilled') return []
      // The next save tries this value again.
      this.unsaved.add(keys[index]!)
      return [outcome.reason as Error]
    })
    if (failures.length) throw failures[0]!
  }

  private async write(keys: string[]) {
    await this.database.run(await Promise.all(keys.map((key) => this.statementFor(key, this.get(key)))))
  }

  private async statementFor(key: string, value: string | null): Promise<Statement> {
    if (value === null) return { sql: 'DELETE FROM entries WHERE key = ?', values: [key] }
    const { vault, secrets } = this.options
    const stored: SqlValue = vault && secrets.includes(key) ? await vault.seal(value) : value
    return { sql: 'REPLACE INTO entries (key, value) VALUES (?, ?)', values: [key, stored] }
  }
}
