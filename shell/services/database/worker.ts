import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { Connection } from './connection'
import type { DatabaseFile, Order, Report } from './protocol'
import { servePort, SessionQueue } from './sessions'

declare const self: {
  onmessage: (event: MessageEvent<Order>) => Promise<void>
  postMessage(report: Report): void
}

/** Without the last two, a failed opening would delete the stored files, and every further one would fail alike. */
const POOL = {
  name: 'phone',
  directory: '.database',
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
/** What a page sent just before it closed is still on its way when the order to disconnect it arrives. */
const LAST_MESSAGES = 50

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

async function openPool(sqlite: Sqlite3Static): Promise<SAHPoolUtil> {
  const latest = performance.now() + OPENING_LONGEST
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(POOL)
    } catch (error) {
      const held = error instanceof DOMException && error.name === 'NoModificationAllowedError'
      if (!held || performance.now() > latest) throw error
      await wait(RETRY_AFTER)
    }
  }
}

async function openFiles() {
  const sqlite = await sqlite3InitModule()
  const pool = await openPool(sqlite)
  const open = (file: DatabaseFile) => {
    const connection = new Connection(sqlite, new pool.OpfsSAHPoolDb(`/${file}.db`))
    for (const sql of SETTINGS) connection.run({ sql })
    return { connection, queue: new SessionQueue(connection) }
  }
  const files = { zelmora: open('zelmora'), storage: open('storage') }
  const close = () => {
    for (const { connection, queue } of Object.values(files)) {
      queue.finish()
      connection.close()
    }
    pool.pauseVfs()
  }
  return { files, close }
}

const opened = openFiles()
const disconnects = new Map<number, () => void>()

async function closeAll() {
  await wait(LAST_MESSAGES)
  for (const disconnect of disconnects.values()) disconnect()
  const { close } = await opened
  close()
  self.postMessage({ closed: true })
}

self.onmessage = async ({ data }) => {
  if ('connect' in data) {
    const { files } = await opened
    disconnects.set(data.connect, servePort(data.port, files[data.file].queue))
  } else if ('disconnect' in data) {
    await wait(LAST_MESSAGES)
    disconnects.get(data.disconnect)?.()
    disconnects.delete(data.disconnect)
  } else {
    await closeAll()
  }
}

opened.then(
  () => self.postMessage({ opened: true }),
  (error: unknown) => self.postMessage({ failed: error instanceof Error ? error.message : String(error) }),
)
