import type { DatabaseFile, DatabaseWorkerOrder, DatabaseWorkerReport } from './protocol'

export interface DatabaseHost {
  /** Runs the statements that come through the port, in one of the database files. */
  connect(port: MessagePort, file?: DatabaseFile): void
  /** Ends the connection of the port, and undoes its open transaction. */
  disconnect(port: MessagePort): void
  /** Runs the statements that were sent so far, and closes the files for another tab to open. */
  close(): void
  /** Stops the database at once, without running the statements that wait. */
  terminate(): void
}

/** Opens the phone's database files. While another tab has them open, waits for some seconds and then fails. */
export async function openDatabase(): Promise<DatabaseHost> {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  const order = (message: DatabaseWorkerOrder, transfer: Transferable[] = []) => worker.postMessage(message, transfer)
  await hasOpened(worker)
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
        'failed' in data ? reject(new Error(data.failed)) : resolve()
      worker.onerror = (event) => reject(new Error(event.message))
    })
  } catch (error) {
    worker.terminate()
    throw new Error(`The database could not be opened: ${(error as Error).message}`, { cause: error })
  }
}
