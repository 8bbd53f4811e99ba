import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import { deleteUnusedFilesOfRow } from '@/native/photos/owners'
import { filterBy, logAndReturn } from '@/utils'
import { loadSyncSteps } from './area'
import type { QueuedRecord } from './queue'

const queues = async () => (await loadSyncSteps()).flatMap(({ queue }) => queue ?? [])

/**
 * Counts the records that the server doesn't have: those that wait for the next synchronisation, and those that it has
 * refused.
 */
export async function countUnsentRecords(): Promise<number> {
  // Filters the rows here, not in SQL: a table that holds only drafts may lack the column of the condition.
  const records = await Promise.all(
    (await queues()).flatMap(({ table, waiting, afterRefusal }) => [
      DBUtils.sql.select(table).then((rows) => filterBy(rows, waiting ?? {})),
      ...(afterRefusal && 'moveTo' in afterRefusal ? [DBUtils.sql.select(afterRefusal.moveTo)] : []),
    ]),
  )
  return records.flat().length
}

/** Deletes a record that its author doesn't want to send any more, with its photos and its changes to other tables. */
export async function deleteUnsentRecordWithPhotos(table: string, key: Record<string, unknown>): Promise<void> {
  const [row] = await DBUtils.sql.select<QueuedRecord>(table, key)
  if (!row) return
  const queue = (await queues()).find((each) => each.table === table)
  await runInTransaction(undefined, async (transaction) => {
    await DBUtils.sql.delete(table, key, transaction)
    await queue?.takeBack?.(row)(transaction)
  })
  await deleteUnusedFilesOfRow(row).catch(logAndReturn('giveUpRecord'))
}
