import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { DatabaseConnection } from './connection'
import type { DatabaseFile } from './protocol'

const DIRECTORY = '.database'

const POOL = {
  name: 'phone',
  directory: DIRECTORY,
  initialCapacity: 8,
  verbosity: 0,
  // Keeps the stored files when opening fails, and allows another attempt.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
}
/**
 * A write-ahead log waits for the disk once in each transaction, a journal four times; both survive a crash. The cache
 * of 32 MB holds the index of a long list in memory, which halves the time to store the list.
 */
const SETTINGS = ['PRAGMA locking_mode = EXCLUSIVE', 'PRAGMA journal_mode = WAL', 'PRAGMA cache_size = -32768']
/** In ms. Opening is tried again for this long, as a tab that closes or reloads still holds the files for a moment. */
const MAX_OPENING_TIME = 10_000
const RETRY_AFTER = 50

/**
 * An empty file that shows whether the database's files are still open: a browser that closes one file closes all of
 * them. SQLite gives no access to its own files.
 */
const SAMPLE = 'sample'

interface AccessHandle {
  getSize(): number
  write(content: Uint8Array, options?: object): number
  close(): void
}

declare const FileSystemSyncAccessHandle: { prototype: AccessHandle }

function isOpen(file: AccessHandle): boolean {
  try {
    file.getSize()
    return true
  } catch {
    return false
  }
}

let isFull = false

/**
 * Notes whether a write failed because the phone is full: SQLite reports only a file error. If a write fails although
 * the file is still open, the phone is full.
 */
function watchWrites({ prototype }: typeof FileSystemSyncAccessHandle) {
  const { write } = prototype
  prototype.write = function (content, options) {
    try {
      const written = write.call(this, content, options)
      isFull = written !== content.byteLength
      return written
    } catch (error) {
      isFull = isOpen(this)
      throw error
    }
  }
}
watchWrites(FileSystemSyncAccessHandle)

/** Whether the files couldn't be opened because another tab has them open. Safari has its own name for this error. */
export const isOpenElsewhere = (error: unknown) =>
  error instanceof DOMException && ['NoModificationAllowedError', 'InvalidStateError'].includes(error.name)

export const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

async function whenFree<T>(open: () => Promise<T>): Promise<T> {
  const latest = performance.now() + MAX_OPENING_TIME
  for (;;) {
    try {
      return await open()
    } catch (error) {
      if (!isOpenElsewhere(error) || performance.now() > latest) throw error
      await wait(RETRY_AFTER)
    }
  }
}

async function openSample(): Promise<AccessHandle> {
  const directory = await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
  const file = await directory.getFileHandle(SAMPLE, { create: true })
  return (file as unknown as { createSyncAccessHandle(): Promise<AccessHandle> }).createSyncAccessHandle()
}

/** Whether the database's folder exists. False only when the browser has removed it. */
export async function databaseFolderExists(): Promise<boolean> {
  try {
    await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
    return true
  } catch (error) {
    return (error as Error).name !== 'NotFoundError'
  }
}

/** SQLite while its files are closed. It is used again, as each newly loaded one would take more memory. */
let idleSqlite: Sqlite3Static | undefined

/** The phone's databases with their files, which the browser may close at any time. */
export class OpenDatabaseFiles {
  readonly connections: Record<DatabaseFile, DatabaseConnection>
  private isClosed = false

  private constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly pool: SAHPoolUtil,
    private readonly sample: AccessHandle | null,
  ) {
    const open = (file: DatabaseFile) => {
      const connection = new DatabaseConnection(sqlite, new pool.OpfsSAHPoolDb(`/${file}.db`), () => isFull)
      for (const sql of SETTINGS) connection.run({ sql })
      return connection
    }
    this.connections = { zelmora: open('zelmora'), storage: open('storage') }
  }

  static async open(): Promise<OpenDatabaseFiles> {
    const sqlite = idleSqlite ?? (await sqlite3InitModule())
    const pool = await whenFree(async () => (await sqlite.installOpfsSAHPoolVfs(POOL)).unpauseVfs())
    // Creates the files that are missing if the page was closed during the first start.
    await pool.reserveMinimumCapacity(POOL.initialCapacity)
    idleSqlite = undefined
    // Goes on without the sample file, as a full phone has no space even for an empty file.
    return new OpenDatabaseFiles(sqlite, pool, await whenFree(openSample).catch(() => null))
  }

  /**
   * Frees the space of the write-ahead logs, which stay as long as they were after their content has moved to the
   * tables.
   */
  shortenLogs() {
    for (const connection of Object.values(this.connections)) {
      try {
        connection.run({ sql: 'PRAGMA wal_checkpoint(TRUNCATE)' })
      } catch {
        /* Fails while a transaction is open, or when there is no space for this step either. */
      }
    }
  }

  areOpen = () => !this.isClosed && (!this.sample || isOpen(this.sample))

  close() {
    if (this.isClosed) return
    this.isClosed = true
    for (const connection of Object.values(this.connections)) connection.close()
    this.pool.pauseVfs()
    this.sample?.close()
    idleSqlite = this.sqlite
  }
}
