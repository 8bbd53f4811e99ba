import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { type RowState, Journal, journalLine, readJournalLines, replayJournal } from './journal'
import { lockFolder } from './lock'
import { throwRefusal } from '../envelope'
import { createRowVisibilityCheck, Table, type TableDefinition, type Viewer } from './table'

interface TableState {
  name: string
  entries: Map<string, RowState>
  journal: Journal | null
}

/** The state of each changed row before the running change, by table and key. */
type Undo = Map<TableState, Map<string, RowState | undefined>>

/**
 * Typed tables in memory. With a folder, each table is also written to a journal there, from which the next start reads
 * it.
 */
export class Store {
  private readonly tables = new Map<string, TableState>()
  private readonly commits: Journal | null = null
  private commit = 0
  private undo: Undo | null = null
  private time: number | null = null
  private unlock = () => {}
  /** The store with the rows of all users, also when this one is limited to a user. */
  readonly whole: Store = this

  constructor(private readonly folder?: string) {
    if (!folder) return
    mkdirSync(folder, { recursive: true })
    this.unlock = lockFolder(join(folder, 'lock'))
    const commitsPath = join(folder, 'commits')
    const commits = new Set(readJournalLines(commitsPath).lines.map(Number))
    for (const file of readdirSync(folder)) {
      const [, name, key] = /^(\w+)\.(\w+)\.jsonl$/.exec(file) ?? []
      if (!name || !key) continue
      const path = join(folder, file)
      const entries = replayJournal(path, (row) => String((row as Record<string, unknown>)[key]), commits)
      this.tables.set(name, { name, entries, journal: new Journal(path) })
    }
    // The journals read above no longer contain commit numbers, so that counting can start again.
    rmSync(commitsPath, { force: true })
    this.commits = new Journal(commitsPath)
  }

  table<Row extends object>(definition: TableDefinition<Row>, viewer?: Viewer): Table<Row> {
    const state = this.stateOf(definition.name, definition.key)
    const sees = viewer ? (createRowVisibilityCheck(definition, viewer) as ((row: object) => boolean) | null) : null
    return new Table(definition, {
      entries: state.entries,
      sees,
      write: (key, row, deleted) => {
        const before = state.entries.get(key)
        if (sees && !(sees(row) && (!before || sees(before.row)))) throwRefusal('您没有此数据的权限')
        this.write(state, key, { changed: this.time ?? Date.now(), deleted, row })
      },
    })
  }

  /** A view of the store for one user: rows that he may not see are missing, and writing them is refused. */
  seenBy(viewer: Viewer): Store {
    const { whole } = this
    return Object.assign(Object.create(whole) as Store, {
      table: <Row extends object>(definition: TableDefinition<Row>) => whole.table(definition, viewer),
      change: <Result>(work: () => Result) => whole.change(work),
    })
  }

  /**
   * Runs `work` as a transaction: all its changes are kept, or none if it throws. The transaction ends when `work`
   * returns: changes after an `await` need another `change()`.
   */
  change<Result>(work: () => Result): Result {
    if (this.undo) return work()
    const undo: Undo = new Map()
    this.undo = undo
    try {
      const result = work()
      this.keep(undo)
      return result
    } catch (error) {
      this.takeBack(undo)
      throw error
    } finally {
      this.undo = null
    }
  }

  /** Whether the running transaction has changed anything so far. */
  get hasChanged(): boolean {
    return Boolean(this.undo?.size)
  }

  /** Runs `work` as a transaction whose changes count as made at `time`, in ms. */
  changeAt(time: number, work: () => void): void {
    this.time = time
    try {
      this.change(work)
    } finally {
      this.time = null
    }
  }

  close(): void {
    for (const { journal } of this.tables.values()) journal?.close()
    this.commits?.close()
    this.unlock()
  }

  private stateOf(name: string, key: string): TableState {
    let state = this.tables.get(name)
    if (!state) {
      const journal = this.folder ? new Journal(join(this.folder, `${name}.${key}.jsonl`)) : null
      state = { name, entries: new Map(), journal }
      this.tables.set(name, state)
    }
    return state
  }

  private write(table: TableState, key: string, entry: RowState): void {
    if (!this.undo) throw new Error(`${table.name} can only be changed inside store.change()`)
    let before = this.undo.get(table)
    if (!before) this.undo.set(table, (before = new Map()))
    if (!before.has(key)) before.set(key, table.entries.get(key))
    table.entries.set(key, entry)
  }

  private keep(undo: Undo): void {
    if (!this.commits || !undo.size) return
    const commit = undo.size > 1 ? ++this.commit : 0
    for (const [{ entries, journal }, before] of undo) {
      const changed = Array.from(before.keys(), (key) => entries.get(key)).filter((entry) => entry !== undefined)
      journal?.append(journalLine(commit, changed))
    }
    if (commit) this.commits.append(String(commit))
  }

  private takeBack(undo: Undo): void {
    for (const [{ entries }, before] of undo) {
      for (const [key, entry] of before) {
        if (entry) entries.set(key, entry)
        else entries.delete(key)
      }
    }
  }
}
