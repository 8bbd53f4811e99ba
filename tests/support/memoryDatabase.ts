import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { createDatabaseClient } from '../../shell/services/database/client'
import { DatabaseConnection } from '../../shell/services/database/connection'
import { serveDatabasePort, SessionQueue } from '../../shell/services/database/sessions'
import type { Database } from '../../shell/types'

export interface MemorySession extends Database {
  /** Ends the session, as a web view does when it closes. */
  close(): void
}

export interface MemoryDatabase extends MemorySession {
  /** Opens a session of another web view on this database. */
  connect(): MemorySession
}

const sqlite = sqlite3InitModule()

/** Opens the phone's database in memory, for unit tests. */
export async function memoryDatabase(): Promise<MemoryDatabase> {
  const { oo1 } = await sqlite
  const queue = new SessionQueue(new DatabaseConnection(await sqlite, new oo1.DB(':memory:')))
  const connect = (): MemorySession => {
    const { port1, port2 } = new MessageChannel()
    const disconnect = serveDatabasePort(port2, queue)
    const close = () => {
      port1.close()
      setTimeout(disconnect)
    }
    return { ...createDatabaseClient(port1), close }
  }
  return { ...connect(), connect }
}
