import { shell, type Database, type Transaction } from '@shell'

let database: Database | null = null

/** Connects this web view to the phone's only database, which all views share. The arguments have no effect. */
export const openDatabase: (
  name: string,
  version: string,
  displayName?: string,
  size?: number,
) => Promise<Database> = () => {
  database = shell.database
  return Promise.resolve(database)
}

export function requireDatabase(): Database {
  if (!database) throw new Error("database connection object is null,please execute function 'openDatabase'")
  return database
}

/** Runs the work in the given transaction or in a new one, which is then committed or, after an error, rolled back. */
export async function runInTransaction<T>(
  handle: Transaction | undefined,
  work: (transaction: Transaction) => Promise<T>,
) {
  if (handle) return work(handle)
  const transaction = requireDatabase().transaction()
  try {
    const result = await work(transaction)
    await transaction.committed
    return result
  } catch (error) {
    // The rollback fails if the database has already ended the transaction: only the first error matters.
    await transaction.rollback().catch(() => undefined)
    throw error
  }
}
