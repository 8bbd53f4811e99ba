import type { Entry } from './journal'

interface TableName {
  readonly name: string
  readonly key: string
}

/** Somebody who is signed in, as far as it decides what he sees. */
export interface Viewer {
  accountID: string
  organisationID: string
  isOfFirm: boolean
  /** Whether he has a part in the project. */
  worksOn(project: unknown): boolean
  /** Whether somebody belongs to his group or to a firm that works for it. */
  knows(accountID: unknown): boolean
  sees(table: TableName, key: unknown): boolean
}

/**
 * Who sees a row of a table, and may write it: whoever works on its project, the person that it names, or whoever sees
 * the record of which it is a part. "all": lists that everybody shares. "server": no request reaches the rows by
 * itself; the module that owns them says what goes to whom.
 */
export type Reach<Row extends object> =
  | 'all'
  | 'server'
  | { project: keyof Row & string }
  | { person: keyof Row & string }
  | { by: keyof Row & string; of: TableName }
  | ((row: Row, viewer: Viewer) => boolean)

/** Names a table, the field that identifies its rows, and who sees them. The module that owns them defines it, once. */
export interface TableDefinition<Row extends object> {
  readonly name: string
  readonly key: keyof Row & string
  readonly reach: Reach<never>
  /** Carries the type of the rows; never set. */
  readonly row?: Row
}

/** Of all modules that were loaded so far. */
export const definitions: TableDefinition<object>[] = []

export function defineTable<Row extends object>(
  name: string,
  key: keyof Row & string,
  reach: Reach<Row>,
): TableDefinition<Row> {
  const definition = { name, key, reach }
  definitions.push(definition as unknown as TableDefinition<object>)
  return definition
}

/** The test for the rows that somebody sees; null when he sees them all. */
export function sightOf<Row extends object>(
  { reach }: TableDefinition<Row>,
  viewer: Viewer,
): ((row: Row) => boolean) | null {
  if (reach === 'all' || reach === 'server') return null
  if (typeof reach === 'function') return (row) => reach(row as never, viewer)
  const value = (row: Row, field: string) => row[field as keyof Row]
  if ('project' in reach) return (row) => viewer.worksOn(value(row, reach.project))
  if ('person' in reach) return (row) => value(row, reach.person) === viewer.accountID
  return (row) => viewer.sees(reach.of, value(row, reach.by))
}

/** What a table needs of its store. */
export interface TableFile {
  readonly entries: ReadonlyMap<string, Entry>
  /** Null: all rows are there. */
  readonly sees: ((row: object) => boolean) | null
  write(key: string, row: object, deleted: boolean): void
}

/** Rows are never changed in place: what isn't written through `put`, `update` or `remove` would not be kept. */
export class Table<Row extends object> {
  constructor(
    private readonly definition: TableDefinition<Row>,
    private readonly file: TableFile,
  ) {}

  get(key: string): Readonly<Row> | undefined {
    const entry = this.file.entries.get(key)
    return entry && !entry.deleted && this.isThere(entry) ? (entry.row as Row) : undefined
  }

  /** In the order in which the rows were first put. */
  all(): Readonly<Row>[] {
    return this.where({})
  }

  where(fields: Partial<Row>): Readonly<Row>[] {
    const names = Object.keys(fields) as (keyof Row)[]
    const rows: Row[] = []
    for (const entry of this.file.entries.values()) {
      const row = entry.row as Row
      // Who sees it takes longer to find out.
      if (!entry.deleted && names.every((name) => row[name] === fields[name]) && this.isThere(entry)) rows.push(row)
    }
    return rows
  }

  put(row: Row): Readonly<Row> {
    this.file.write(this.keyOf(row), Object.freeze(row), false)
    return row
  }

  /** The row stays the same one, whatever id the fields name. */
  update(key: string, fields: Partial<Row>): Readonly<Row> {
    const row = this.get(key)
    if (!row) throw new Error(`No row ${key} in ${this.definition.name}`)
    return this.put({ ...row, ...fields, [this.definition.key]: key })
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
    for (const entry of this.file.entries.values()) {
      const { changed, deleted, row } = entry
      const isWanted = time === null ? !deleted : changed >= time
      if (isWanted && this.isThere(entry)) rows.push({ ...(row as Row), IsDeleted: deleted })
    }
    return rows
  }

  private isThere({ row }: Entry): boolean {
    return !this.file.sees || this.file.sees(row)
  }

  private keyOf(row: Row): string {
    const key = row[this.definition.key]
    if (typeof key === 'string' && key) return key
    throw new Error(`A row of ${this.definition.name} has no ${this.definition.key}`)
  }
}
