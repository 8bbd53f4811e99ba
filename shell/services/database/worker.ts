import { DatabaseError } from './connection'
import { databaseFolderExists, isOpenElsewhere, OpenDatabaseFiles, wait } from './files'
import {
  DATABASE_FILES_REMOVED_CODE,
  type DatabaseFile,
  type DatabaseWorkerOrder,
  type DatabaseWorkerReport,
  RUNNING_TAB_LOCK,
} from './protocol'
import { type DatabaseFileWatch, serveDatabasePort, SessionQueue } from './sessions'

declare const self: {
  onmessage: (event: MessageEvent<DatabaseWorkerOrder>) => Promise<void>
  postMessage(report: DatabaseWorkerReport): void
}

/** In ms. A page's connection ends this much later than ordered: the page's last statements may still be arriving. */
const LAST_MESSAGES = 50

let files: OpenDatabaseFiles
let queues: Record<DatabaseFile, SessionQueue>
let reopening: Promise<void> | undefined
let closeAfter: number | null = null
let closeTimer: ReturnType<typeof setTimeout> | undefined

/** The browser's id of the tab in which the application runs. */
async function findRunningTabId() {
  const { held = [] } = await navigator.locks.query()
  return held.find(({ name }) => name === RUNNING_TAB_LOCK)?.clientId
}

/** The id of this worker's tab, which has taken the lock just before it started the worker. */
const ownTabId = findRunningTabId()

/** Whether no other tab has taken over: late statements of this one would undo what the other has stored since. */
const isRunningHere = async () => (await findRunningTabId()) === (await ownTabId)

async function requireFiles() {
  if (!(await databaseFolderExists()))
    throw new DatabaseError('The browser has removed the database', DATABASE_FILES_REMOVED_CODE)
}

/** Opens the files again, which are closed while the page is hidden. Some browsers also close them by themselves. */
async function reopen() {
  for (const queue of Object.values(queues)) queue.abandon(new Error('The database was closed'))
  // Statements of a tab that another one has replaced get no response, so that its page shows no error.
  if (!(await isRunningHere())) await new Promise(() => undefined)
  // If the browser has removed the files, opening them would make new, empty ones.
  await requireFiles()
  try {
    files.close()
  } catch {
    /* Fails if closed files can't be written to any more, which does no harm. */
  }
  files = await OpenDatabaseFiles.open()
  for (const file of ['zelmora', 'storage'] as const) queues[file].connection = files.connections[file]
}

/**
 * Closes the files when no statement has come for `closeAfter` ms. With 0, an open transaction is undone: its page is
 * about to freeze and can't end it.
 */
function closeWhenIdle() {
  clearTimeout(closeTimer)
  if (closeAfter === null) return
  closeTimer = setTimeout(() => {
    const all = Object.values(queues)
    if (reopening || (closeAfter && all.some((queue) => queue.isBusy()))) return closeWhenIdle()
    for (const queue of all) queue.finish()
    if (files.areOpen()) files.close()
  }, closeAfter)
}

const keeper: DatabaseFileWatch = {
  reopenIfClosed() {
    closeWhenIdle()
    if (!reopening && !files.areOpen()) {
      reopening = reopen().finally(() => {
        reopening = undefined
      })
      // Prevents an uncaught error when no caller waits for `reopening`.
      reopening.catch(() => undefined)
    }
    return reopening
  },
  requireFiles,
}

async function open() {
  files = await OpenDatabaseFiles.open()
  const { zelmora, storage } = files.connections
  const makeRoom = () => files.shortenLogs()
  queues = { zelmora: new SessionQueue(zelmora, makeRoom), storage: new SessionQueue(storage, makeRoom) }
}

const opened = open()
const disconnects = new Map<number, () => void>()

async function closeAll() {
  await wait(LAST_MESSAGES)
  for (const disconnect of disconnects.values()) disconnect()
  await opened
  for (const queue of Object.values(queues)) queue.finish()
  files.close()
  self.postMessage({ closed: true })
}

self.onmessage = async ({ data }) => {
  if ('connect' in data) {
    await opened
    disconnects.set(data.connect, serveDatabasePort(data.port, queues[data.file], keeper))
  } else if ('disconnect' in data) {
    await wait(LAST_MESSAGES)
    // Requests that wait for the files to be opened again run first.
    await reopening?.catch(() => undefined)
    disconnects.get(data.disconnect)?.()
    disconnects.delete(data.disconnect)
  } else if ('closeAfter' in data) {
    closeAfter = data.closeAfter
    if (closeAfter === null) void keeper.reopenIfClosed()
    else closeWhenIdle()
  } else {
    await closeAll()
  }
}

opened.then(
  () => self.postMessage({ opened: true }),
  (error: unknown) => self.postMessage({ failed: String(error), areOpenElsewhere: isOpenElsewhere(error) }),
)
