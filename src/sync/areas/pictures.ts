import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'
import { nextTask } from '@/utils/slices'
import { loadAreas, type SyncArea } from '../area'
import { fetchPictures } from '../pictures'

/** A column holds an address, a list of them, or a list of records that have one. */
function addressesIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(addressesIn)
  if (value && typeof value === 'object' && 'FileUrl' in value) return addressesIn(value.FileUrl)
  return typeof value === 'string' && value.trim() ? [value] : []
}

/** As many values as travel from the database together: a page is held up by tens of thousands. */
const VALUES_AT_ONCE = 500

async function slicesOf(table: string, column: string, condition?: Record<string, unknown>): Promise<string[]> {
  const part = condition && DBUtils.databaseWhereAnalyze(condition)
  const where = part ? ` WHERE ${part.placeholder}` : ''
  try {
    const { rows } = await DBUtils.sql.execute(
      `SELECT json_group_array(value) AS list FROM (
        SELECT value, (row_number() OVER () - 1) / ${VALUES_AT_ONCE} AS slice
        FROM (SELECT DISTINCT "${column}" AS value FROM "${table}"${where})
      ) GROUP BY slice`,
      part?.values,
    )
    return rows.map(({ list }) => String(list))
  } catch (error) {
    if (isNeverStored(error)) return []
    throw error
  }
}

/**
 * They are read from the tables rather than from the answers: so pictures that a run didn't get to fetch are fetched by
 * the next one.
 */
async function wantedPictures(): Promise<string[]> {
  const tables = (await loadAreas()).flatMap(({ pictures }) => Object.entries(pictures ?? {}))
  const sources = tables.flatMap(([table, { columns, of }]) => columns.map((column) => ({ table, column, of })))
  const found = new Set<string>()
  for (const { table, column, of } of sources) {
    for (const slice of await slicesOf(table, column, of)) {
      const values = (JSON.parse(slice) as unknown[]).map(DBUtils.databaseDataToJSData)
      for (const address of addressesIn(values)) found.add(address)
      await nextTask()
    }
  }
  return [...found]
}

export default {
  steps: [
    {
      section: 'downloadPic',
      order: 44,
      name: '图片下载',
      run: async ({ report }) => fetchPictures(await wantedPictures(), report),
    },
  ],
} satisfies SyncArea
