import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Statement } from '../../types'
import { type AccessHandle, DIRECTORY, openBeside } from './accessHandle'
import { Connection } from './connection'
import type { DatabaseFile } from './protocol'
import { Reserve } from './reserve'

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
  private readonly reserves = { zelmora: new Reserve('reserve'), storage: new Reserve('storage-reserve') }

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
    for (const reserve of Object.values(this.reserves)) void reserve.fill()
  }

  static async open(): Promise<OpenFiles> {
    const sqlite = await sqlite3InitModule()
    const pool = await whenFree(() => sqlite.installOpfsSAHPoolVfs(POOL))
    // A full phone may have no room even for an empty file, and must start all the same.
    return new OpenFiles(sqlite, pool, await whenFree(() => openBeside(SAMPLE)).catch(() => null))
  }

  /** Does work once more that has found no room. */
  retry<Results>(file: DatabaseFile, statements: readonly Statement[], work: () => Results): Results {
    const only = (removal: RegExp) => statements.every(({ sql }) => removal.test(sql))
    try {
      return only(/^(DELETE|DROP) /) ? this.removeIn(file, work) : this.withShortLogs(work)
    } finally {
      // A dropped table leaves its room inside the file: whoever has cleared the phone needs the reserve to go on.
      if (only(/^DELETE /)) void this.reserves[file].fill()
    }
  }

  /** Settling the logs first would use up the reserve. */
  private removeIn<Results>(file: DatabaseFile, work: () => Results): Results {
    this.reserves[file].give()
    try {
      return work()
    } catch {
      return this.withShortLogs(work)
    }
  }

  /** They keep their length when their content has long been in the tables: on a full phone that may be all the room. */
  private withShortLogs<Results>(work: () => Results): Results {
    for (const connection of Object.values(this.connections)) {
      try {
        connection.run({ sql: 'PRAGMA wal_checkpoint(TRUNCATE)' })
      } catch {
        /* Somebody is writing there, or it finds no room itself. */
      }
    }
    return work()
  }

  areOpen = () => !this.sample || isOpen(this.sample)

  close() {
    for (const connection of Object.values(this.connections)) connection.close()
    this.pool.pauseVfs()
    this.sample?.close()
    for (const reserve of Object.values(this.reserves)) reserve.close()
  }
}
