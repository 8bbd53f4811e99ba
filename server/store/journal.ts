import {
  appendFileSync,
  closeSync,
  existsSync,
  fstatSync,
  ftruncateSync,
  openSync,
  readFileSync,
  renameSync,
  writeFileSync,
} from 'node:fs'

/** The state of a row. Deleted rows are kept, since phones must learn of the deletion. */
export interface RowState {
  changed: number
  deleted: boolean
  row: object
}

type StoredEntry = [changed: number, deleted: 0 | 1, row: object]

/**
 * The changes of one request in one table. With a `commit` other than 0 they are valid only if the file "commits" lists
 * that number.
 */
type Line = [commit: number, ...StoredEntry[]]

/**
 * A file to which lines are only added. A last line without a line break is incomplete: the process died while it
 * wrote.
 */
export class Journal {
  private readonly file: number

  constructor(path: string) {
    this.file = openSync(path, 'a')
  }

  append(line: string): void {
    const size = fstatSync(this.file).size
    try {
      appendFileSync(this.file, line + '\n')
    } catch (error) {
      ftruncateSync(this.file, size)
      throw error
    }
  }

  close(): void {
    closeSync(this.file)
  }
}

export function journalLine(commit: number, entries: RowState[]): string {
  const stored = entries.map<StoredEntry>(({ changed, deleted, row }) => [changed, deleted ? 1 : 0, row])
  return JSON.stringify([commit, ...stored] satisfies Line)
}

export function readJournalLines(path: string): { lines: string[]; torn: boolean } {
  if (!existsSync(path)) return { lines: [], torn: false }
  const lines = readFileSync(path, 'utf8').split('\n')
  const rest = lines.pop()
  return { lines, torn: rest !== '' }
}

/** Reads the newest state of each row from a table's journal. Afterwards the file holds only these states. */
export function replayJournal(
  path: string,
  key: (row: object) => string,
  commits: ReadonlySet<number>,
): Map<string, RowState> {
  const { lines, torn } = readJournalLines(path)
  const entries = new Map<string, RowState>()
  let untidy = torn
  let states = 0
  lines.forEach((text, index) => {
    const [commit, ...stored] = parseLine(text, path, index + 1)
    untidy ||= commit !== 0
    if (commit !== 0 && !commits.has(commit)) return
    states += stored.length
    for (const [changed, deleted, row] of stored) {
      entries.set(key(row), { changed, deleted: deleted === 1, row: Object.freeze(row) })
    }
  })
  if (untidy || states > entries.size) compact(path, entries)
  return entries
}

function parseLine(text: string, path: string, number: number): Line {
  try {
    return JSON.parse(text) as Line
  } catch {
    throw new Error(`${path} is damaged in line ${number}. Mend that line, or delete the folder to start afresh.`)
  }
}

function compact(path: string, entries: ReadonlyMap<string, RowState>): void {
  const fresh = path + '.new'
  writeFileSync(fresh, Array.from(entries.values(), (entry) => journalLine(0, [entry]) + '\n').join(''))
  renameSync(fresh, path)
}
