import { shell, type Database, type Transaction } from '@shell'

let database: Database | null = null

/** The phone has one database, which all web views share; from here on this one uses it. */
export const openDatabase: (
  name: string,
  version: string,
  displayName?: string,
  size?: number,
) => Promise<Database> = () => {
  database = shell.database
  return Promise.resolve(database)
}

export function connection(): Database {
  if (!database) throw new Error("database connection object is null,please execute function 'openDatabase'")
  return database
}

/** Does the work on the given transaction, or on one of its own, which is then committed as a whole or undone. */
export async function within<T>(handle: Transaction | undefined, work: (transaction: Transaction) => Promise<T>) {
  if (handle) return work(handle)
  const transaction = connection().transaction()
  try {
    const result = await work(transaction)
    await transaction.committed
    return result
  } catch (error) {
    // A transaction that the database has given up can't be undone again; the first error says why.
    await transaction.rollback().catch(() => undefined)
    throw error
  }
}
