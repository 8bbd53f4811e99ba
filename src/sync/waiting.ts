import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { releaseFilesOf } from '@/native/photos/owners'
import { filterBy, logged } from '@/utils'
import { loadSteps } from './area'
import type { QueuedRecord } from './queue'

const queues = async () => (await loadSteps()).flatMap(({ queue }) => queue ?? [])

/** How many records haven't arrived: those of the next synchronisation, and those that the server has turned down. */
export async function countWaiting(): Promise<number> {
  // A table that holds nothing but drafts may lack the column that tells them apart.
  const records = await Promise.all(
    (await queues()).flatMap(({ table, waiting, refused }) => [
      DBUtils.sql.select(table).then((rows) => filterBy(rows, waiting ?? {})),
      ...(refused ? [DBUtils.sql.select(refused)] : []),
    ]),
  )
  return records.flat().length
}

/** Takes a record out of the phone that its author doesn't want to send any more, with all that it has changed there. */
export async function giveUpRecord(table: string, key: Record<string, unknown>): Promise<void> {
  const [row] = await DBUtils.sql.select<QueuedRecord>(table, key)
  if (!row) return
  const queue = (await queues()).find((each) => each.table === table)
  await within(undefined, async (transaction) => {
    await DBUtils.sql.delete(table, key, transaction)
    await queue?.takeBack?.(row)(transaction)
  })
  await releaseFilesOf(row).catch(logged('giveUpRecord'))
}
