import type { Entry } from './journal'

/** Names a table and the field that identifies its rows. The module that owns the records defines it, once. */
export interface TableDefinition<Row extends object> {
  readonly name: string
  readonly key: keyof Row & string
  /** Carries the type of the rows; never set. */
  readonly row?: Row
}

export function defineTable<Row extends object>(name: string, key: keyof Row & string): TableDefinition<Row> {
  return { name, key }
}

/** What a table needs of its store. */
export interface TableFile {
  readonly entries: ReadonlyMap<string, Entry>
  write(key: string, row: object, deleted: boolean): void
}

/** Rows are never changed in place: what isn't written through `put`, `update` or `remove` would not be kept. */
export class Table<Row extends object> {
  constructor(private readonly definition: TableDefinition<Row>, private readonly file: TableFile) {}

  get(key: string): Readonly<Row> | undefined {
    const entry = this.file.entries.get(key)
    return entry && !entry.deleted ? (entry.row as Row) : undefined
  }

  /** In the order in which the rows were first put. */
  all(): Readonly<Row>[] {
    const rows: Row[] = []
    for (const entry of this.file.entries.values()) if (!entry.deleted) rows.push(entry.row as Row)
    return rows
  }

  where(fields: Partial<Row>): Readonly<Row>[] {
    const names = Object.keys(fields) as (keyof Row)[]
    return this.all().filter(row => names.every(name => row[name] === fields[name]))
  }

  put(row: Row): Readonly<Row> {
    this.file.write(this.keyOf(row), Object.freeze(row), false)
    return row
  }

  update(key: string, fields: Partial<Row>): Readonly<Row> {
    const row = this.get(key)
    if (!row) throw new Error(`No row ${key} in ${this.definition.name}`)
    return this.put({ ...row, ...fields })
  }

  remove(key: string): void {
    const row = this.get(key)
    if (row) this.file.write(key, row, true)
  }

  /**
   * What an incremental download answers: the rows changed at this time or later, deleted ones marked as such.
   * Without a time, all that are there.
   */
  changedSince(time: number | null): (Row & { IsDeleted: boolean })[] {
    const rows: (Row & { IsDeleted: boolean })[] = []
    for (const { changed, deleted, row } of this.file.entries.values()) {
      if (time === null ? !deleted : changed >= time) rows.push({ ...(row as Row), IsDeleted: deleted })
    }
    return rows
  }

  private keyOf(row: Row): string {
    const key = row[this.definition.key]
    if (typeof key === 'string' && key) return key
    throw new Error(`A row of ${this.definition.name} has no ${this.definition.key}`)
  }
}
