import type { RowState } from './journal'

interface TableName {
  readonly name: string
  readonly key: string
}

/** What decides which rows a signed-in user may see. */
export interface Viewer {
  accountID: string
  organisationID: string
  /** Whether the user's organisation is a main contractor or a subcontractor. */
  isContractor: boolean
  /** Whether the user's organisation has a part in this project. */
  worksOn(project: unknown): boolean
  /** Whether this account belongs to the user's group, or to a firm that works for it. */
  knows(accountID: unknown): boolean
  sees(table: TableName, key: unknown): boolean
}

/**
 * Who may see and write a row: users who work on its `project`, the `person` that it names, users who see the row of
 * the table `of` to which the field `by` refers, or those for whom the function returns true. "all": every user.
 * "server": not limited here; the module that owns the table must check what it gives to whom.
 */
export type TableVisibility<Row extends object> =
  | 'all'
  | 'server'
  | { project: keyof Row & string }
  | { person: keyof Row & string }
  | { by: keyof Row & string; of: TableName }
  | ((row: Row, viewer: Viewer) => boolean)

/**
 * The name of a table, the field that identifies its rows, and who may see them. The module that owns the table defines
 * it once.
 */
export interface TableDefinition<Row extends object> {
  readonly name: string
  readonly key: keyof Row & string
  readonly reach: TableVisibility<never>
  /** Carries the type of the rows; never set. */
  readonly row?: Row
}

/** The tables of all modules that have been loaded so far. */
export const tableDefinitions: TableDefinition<object>[] = []

export function defineTable<Row extends object>(
  name: string,
  key: keyof Row & string,
  reach: TableVisibility<Row>,
): TableDefinition<Row> {
  const definition = { name, key, reach }
  tableDefinitions.push(definition as unknown as TableDefinition<object>)
  return definition
}

/** Returns the test for rows that this user may see; null if he may see all. */
export function createRowVisibilityCheck<Row extends object>(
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
  readonly entries: ReadonlyMap<string, RowState>
  /** The test for visible rows; null if all rows are visible. */
  readonly sees: ((row: object) => boolean) | null
  write(key: string, row: object, deleted: boolean): void
}

/** The rows of a table. They are frozen: `put`, `update` and `remove` are the only ways to change them. */
export class Table<Row extends object> {
  constructor(
    private readonly definition: TableDefinition<Row>,
    private readonly file: TableFile,
  ) {}

  get(key: string): Readonly<Row> | undefined {
    const entry = this.file.entries.get(key)
    return entry && !entry.deleted && this.isThere(entry) ? (entry.row as Row) : undefined
  }

  /** In the order in which the rows were first added. */
  all(): Readonly<Row>[] {
    return this.where({})
  }

  where(fields: Partial<Row>): Readonly<Row>[] {
    const names = Object.keys(fields) as (keyof Row)[]
    const rows: Row[] = []
    for (const entry of this.file.entries.values()) {
      const row = entry.row as Row
      // Checks last whether the row is visible, since that takes longest.
      if (!entry.deleted && names.every((name) => row[name] === fields[name]) && this.isThere(entry)) rows.push(row)
    }
    return rows
  }

  put(row: Row): Readonly<Row> {
    this.file.write(this.keyOf(row), Object.freeze(row), false)
    return row
  }

  /** Changes these fields, but never the row's key, even if `fields` contains it. */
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
   * For incremental downloads: the rows that changed at `time` (in ms) or later, deleted ones included. With null, all
   * rows that aren't deleted.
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

  private isThere({ row }: RowState): boolean {
    return !this.file.sees || this.file.sees(row)
  }

  private keyOf(row: Row): string {
    const key = row[this.definition.key]
    if (typeof key === 'string' && key) return key
    throw new Error(`A row of ${this.definition.name} has no ${this.definition.key}`)
  }
}
