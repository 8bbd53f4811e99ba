import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { Connection } from './connection'
import type { DatabaseFile } from './protocol'

const DIRECTORY = '.database'

/** Without the last two, a failed opening would delete the stored files, and every further one would fail alike. */
const POOL = {
  name: 'phone',
  directory: DIRECTORY,
  initialCapacity: 8,
  verbosity: 0,
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
}
/**
 * The log takes one wait for the phone's memory for each transaction, where a journal takes four; both outlive a crash.
 * The last one, in KB, lets the index of a long list stay in memory: storing it takes half the time.
 */
const SETTINGS = ['PRAGMA locking_mode = EXCLUSIVE', 'PRAGMA journal_mode = WAL', 'PRAGMA cache_size = -32768']
/** A tab that closes, or a page that reloads, keeps its hold on the files for a moment. */
const OPENING_LONGEST = 10_000
const RETRY_AFTER = 50

/** An empty file beside those of the database, which the pool lets nobody ask: a browser that closes one closes all. */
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

/** The database says no more than that something is wrong with a file; one that is open and takes no more finds no room. */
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

export const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

async function whenFree<T>(open: () => Promise<T>): Promise<T> {
  const latest = performance.now() + OPENING_LONGEST
  for (;;) {
    try {
      return await open()
    } catch (error) {
      const held = error instanceof DOMException && error.name === 'NoModificationAllowedError'
      if (!held || performance.now() > latest) throw error
      await wait(RETRY_AFTER)
    }
  }
}

async function openSample(): Promise<AccessHandle> {
  const directory = await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
  const file = await directory.getFileHandle(SAMPLE, { create: true })
  return (file as unknown as { createSyncAccessHandle(): Promise<AccessHandle> }).createSyncAccessHandle()
}

/** False only when the browser has removed them. */
export async function filesExist(): Promise<boolean> {
  try {
    await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
    return true
  } catch (error) {
    return (error as Error).name !== 'NotFoundError'
  }
}

/** The phone's databases, as long as the browser leaves their files open. */
export class OpenFiles {
  readonly connections: Record<DatabaseFile, Connection>

  private constructor(
    sqlite: Sqlite3Static,
    private readonly pool: SAHPoolUtil,
    private readonly sample: AccessHandle | null,
  ) {
    const open = (file: DatabaseFile) => {
      const connection = new Connection(sqlite, new pool.OpfsSAHPoolDb(`/${file}.db`), () => isFull)
      for (const sql of SETTINGS) connection.run({ sql })
      return connection
    }
    this.connections = { zelmora: open('zelmora'), storage: open('storage') }
  }

  static async open(): Promise<OpenFiles> {
    const sqlite = await sqlite3InitModule()
    const pool = await whenFree(() => sqlite.installOpfsSAHPoolVfs(POOL))
    // A full phone may have no room even for an empty file, and must start all the same.
    return new OpenFiles(sqlite, pool, await whenFree(openSample).catch(() => null))
  }

  /** They keep their length when their content has long been in the tables: on a full phone that may be all the room. */
  shortenLogs() {
    for (const connection of Object.values(this.connections)) {
      try {
        connection.run({ sql: 'PRAGMA wal_checkpoint(TRUNCATE)' })
      } catch {
        /* Somebody is writing there, or it finds no room itself. */
      }
    }
  }

  areOpen = () => !this.sample || isOpen(this.sample)

  close() {
    for (const connection of Object.values(this.connections)) connection.close()
    this.pool.pauseVfs()
    this.sample?.close()
  }
}
