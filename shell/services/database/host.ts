import type { DatabaseFile, Order, Report } from './protocol'

export interface DatabaseHost {
  /** Whoever holds the other end of the port's channel talks to the database through it. */
  connect(port: MessagePort, file?: DatabaseFile): void
  /** Undoes a transaction that is still open. */
  disconnect(port: MessagePort): void
  /** Finishes what was sent, then lets another tab open the files. */
  close(): void
  /** Lets go of the files at once. */
  end(): void
}

/** Opens the files of this phone; while another tab holds them, it waits for a while and then fails. */
export async function openDatabase(): Promise<DatabaseHost> {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
  const order = (message: Order, transfer: Transferable[] = []) => worker.postMessage(message, transfer)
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
    end: () => worker.terminate(),
  }
}

async function hasOpened(worker: Worker): Promise<void> {
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Report>) =>
        'failed' in data ? reject(new Error(data.failed)) : resolve()
      worker.onerror = (event) => reject(new Error(event.message))
    })
  } catch (error) {
    worker.terminate()
    throw new Error(`The database could not be opened: ${(error as Error).message}`, { cause: error })
  }
}
