import { DBUtils } from '@/db'
import { filterBy } from '@/utils'
import { loadSteps } from './area'

/** How many records go to the server with the next synchronisation. Drafts wait for their authors instead. */
export async function countWaiting(): Promise<number> {
  const queues = (await loadSteps()).flatMap(({ queue }) => queue ?? [])
  // A table that holds nothing but drafts may lack the column that tells them apart.
  const records = await Promise.all(queues.map(async ({ table, waiting }) =>
    filterBy(await DBUtils.sql.select(table), waiting ?? {})))
  return records.flat().length
}
