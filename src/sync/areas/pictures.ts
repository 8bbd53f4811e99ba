import { waitForNextTask } from '@shell/tasks'
import { DBUtils } from '@/db'
import { isMissingTableOrColumn } from '@/db/neverStored'
import { loadSyncAreas, type SyncArea } from '../area'
import { downloadMissingPictures } from '../pictures'

/** Returns the picture addresses in a value: an address, a record with one, or a list of either. */
function addressesIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(addressesIn)
  if (value && typeof value === 'object' && 'FileUrl' in value) return addressesIn(value.FileUrl)
  return typeof value === 'string' && value.trim() ? [value] : []
}

/** Rows whose values are read together; tens of thousands would hold up the page. */
const ROWS_AT_ONCE = 1000

/**
 * Reads the values of a column from the next 1000 rows after the row id `behind`, as JSON and without repetitions.
 * `last` is the id of the last row that was read, null if there was none.
 */
async function nextValues(table: string, column: string, behind: number, condition?: Record<string, unknown>) {
  const part = condition && DBUtils.databaseWhereAnalyze(condition)
  const where = part ? ` AND ${part.placeholder}` : ''
  try {
    const { rows } = await DBUtils.sql.execute(
      `SELECT max(place) AS last, json_group_array(DISTINCT value) AS list FROM (
        SELECT rowid AS place, "${column}" AS value FROM "${table}"
        WHERE rowid > ?${where} ORDER BY rowid LIMIT ${ROWS_AT_ONCE}
      )`,
      [behind, ...(part?.values ?? [])],
    )
    const { last, list } = rows[0]!
    return { last: last as number | null, list: String(list) }
  } catch (error) {
    if (isMissingTableOrColumn(error)) return { last: null, list: '[]' }
    throw error
  }
}

/**
 * Reads the addresses from the tables, not from the server's responses: so a synchronisation also fetches the pictures
 * that the previous one has missed.
 */
async function wantedPictures(): Promise<string[]> {
  const tables = (await loadSyncAreas()).flatMap(({ pictures }) => Object.entries(pictures ?? {}))
  const sources = tables.flatMap(([table, { columns, where: of }]) => columns.map((column) => ({ table, column, of })))
  const addresses = new Set<string>()
  for (const { table, column, of } of sources) {
    for (let place: number | null = 0; place !== null;) {
      const { last, list } = await nextValues(table, column, place, of)
      const values = (JSON.parse(list) as unknown[]).map(DBUtils.databaseDataToJSData)
      for (const address of addressesIn(values)) addresses.add(address)
      place = last
      await waitForNextTask()
    }
  }
  return [...addresses]
}

export default {
  steps: [
    {
      section: 'downloadPic',
      order: 44,
      name: '图片下载',
      run: async ({ report }) => downloadMissingPictures(await wantedPictures(), report),
    },
  ],
} satisfies SyncArea
