import type { DatabaseFile, DatabaseWorkerOrder, DatabaseWorkerReport } from './protocol'

export interface DatabaseHost {
  /** Runs the statements that come through the port, in one of the database files. */
  connect(port: MessagePort, file?: DatabaseFile): void
  /** Ends the connection of the port, and undoes its open transaction. */
  disconnect(port: MessagePort): void
  /**
   * Closes the files for another tab to open. Statements that were sent so far still run if the files are open;
   * otherwise they are lost.
   */
  close(): void
  /** Stops the database at once, without running the statements that wait. */
  terminate(): void
}

/** In ms. While the user doesn't see the page, the files are closed this long after the last statement. */
const HIDDEN_CLOSE_DELAY = 3000

/** In ms. The page holds up its freezing for this long, so that the worker can close the files. */
const FREEZE_DELAY = 1000

/**
 * Closes the database's files while the page is hidden: browsers freeze hidden pages, and a frozen one would keep the
 * application from opening in another tab.
 */
function closeFilesWhileHidden(order: (message: DatabaseWorkerOrder) => void) {
  const orderCloseDelay = () => order({ closeAfter: document.hidden ? HIDDEN_CLOSE_DELAY : null })
  for (const change of ['visibilitychange', 'resume']) document.addEventListener(change, orderCloseDelay)
  document.addEventListener('freeze', () => {
    order({ closeAfter: 0 })
    // The worker freezes as soon as this function returns.
    const end = performance.now() + FREEZE_DELAY
    while (performance.now() < end);
  })
  orderCloseDelay()
}

/** Thrown when the database can't be opened because another tab has its files open. */
export class DatabaseOpenElsewhereError extends Error {}

/**
 * Opens the phone's database files. While another tab has them open, waits for some seconds and then throws a
 * `DatabaseOpenElsewhereError`.
 */
export async function openDatabase(): Promise<DatabaseHost> {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  const order = (message: DatabaseWorkerOrder, transfer: Transferable[] = []) => worker.postMessage(message, transfer)
  await hasOpened(worker)
  closeFilesWhileHidden(order)
  const ids = new Map<MessagePort, number>()
  let lastId = 0
  return {
    connect(port, file = 'zelmora') {
      ids.set(port, ++lastId)
      order({ connect: lastId, file, port }, [port])
    },
    disconnect(port) {
      const id = ids.get(port)
      if (id === undefined) return
      ids.delete(port)
      order({ disconnect: id })
    },
    close() {
      worker.onmessage = () => worker.terminate()
      order({ close: true })
    },
    terminate: () => worker.terminate(),
  }
}

async function hasOpened(worker: Worker): Promise<void> {
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<DatabaseWorkerReport>) =>
        'failed' in data
          ? reject(new (data.areOpenElsewhere ? DatabaseOpenElsewhereError : Error)(data.failed))
          : resolve()
      worker.onerror = (event) => reject(new Error(event.message))
    })
  } catch (error) {
    worker.terminate()
    throw error
  }
}
