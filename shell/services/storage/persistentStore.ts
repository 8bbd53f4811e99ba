import type { Database, KeyValueStore, SqlValue, Statement } from '../../types'
import type { Vault } from './vault'

const TABLE = 'CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY, value) WITHOUT ROWID'

/** Pages read and write a map in memory; the database follows, with everything that changed meanwhile at a time. */
export class PersistentStore implements KeyValueStore {
  private readonly values = new Map<string, string>()
  private readonly unsaved = new Set<string>()
  private saving: Promise<void> = Promise.resolve()
  private nextSave: Promise<void> | null = null

  private constructor(
    private readonly database: Database, private readonly vault: Vault | null, private readonly secrets: string[],
  ) {}

  /** The values of secret keys are encrypted at rest where there is a vault. */
  static async load(database: Database, vault: Vault | null, secrets: string[]): Promise<PersistentStore> {
    const store = new PersistentStore(database, vault, secrets)
    const [, entries] = await database.run([{ sql: TABLE }, { sql: 'SELECT key, value FROM entries' }])
    for (const { key, value } of entries!.rows) {
      const text = value instanceof Uint8Array ? await vault?.open(value) : value
      if (typeof text === 'string') store.values.set(String(key), text)
    }
    return store
  }

  get(key: string) { return this.values.get(key) ?? null }

  keys() { return [...this.values.keys()] }

  set(key: string, value: string) {
    this.put(key, value)
    void this.save()
  }

  remove(key: string) {
    this.put(key, null)
    void this.save()
  }

  clear() {
    for (const key of this.keys()) this.put(key, null)
    void this.save()
  }

  async setAll(values: Record<string, string | null>) {
    const earlier = Object.keys(values).map((key) => [key, this.get(key)] as const)
    for (const [key, value] of Object.entries(values)) this.put(key, value)
    try {
      await this.save()
    } catch (error) {
      for (const [key, value] of earlier) if (this.get(key) === values[key]) this.put(key, value)
      throw error
    }
  }

  /** Settles once everything written so far outlives the process. */
  flush(): Promise<void> {
    return this.save()
  }

  private put(key: string, value: string | null) {
    if (value === null) this.values.delete(key)
    else this.values.set(key, value)
    this.unsaved.add(key)
  }

  private save(): Promise<void> {
    if (!this.nextSave) {
      this.nextSave = this.saving.then(() => this.writeUnsaved())
      this.saving = this.nextSave.catch(() => undefined)
    }
    return this.nextSave
  }

  private async writeUnsaved() {
    this.nextSave = null
    const keys = [...this.unsaved]
    this.unsaved.clear()
    if (!keys.length) return
    try {
      await this.database.run(await Promise.all(keys.map((key) => this.statementFor(key, this.get(key)))))
    } catch (error) {
      // They go with the next save, which may find room again.
      for (const key of keys) this.unsaved.add(key)
      throw error
    }
  }

  private async statementFor(key: string, value: string | null): Promise<Statement> {
    if (value === null) return { sql: 'DELETE FROM entries WHERE key = ?', values: [key] }
    const stored: SqlValue = this.vault && this.secrets.includes(key) ? await this.vault.seal(value) : value
    return { sql: 'REPLACE INTO entries (key, value) VALUES (?, ?)', values: [key, stored] }
  }
}
