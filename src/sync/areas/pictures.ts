import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'
import { inSlices } from '@/utils/slices'
import { loadAreas, type SyncArea } from '../area'
import { fetchPictures } from '../pictures'

/** A column holds an address, a list of them, or a list of records that have one. */
function addressesIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(addressesIn)
  if (value && typeof value === 'object' && 'FileUrl' in value) return addressesIn(value.FileUrl)
  return typeof value === 'string' && value.trim() ? [value] : []
}

async function addressesOf(table: string, column: string, condition?: Record<string, unknown>) {
  const part = condition && DBUtils.databaseWhereAnalyze(condition)
  const where = part ? ` WHERE ${part.placeholder}` : ''
  const { rows } = await DBUtils.sql.execute(
    `SELECT DISTINCT "${column}" AS value FROM "${table}"${where}`,
    part?.values,
  )
  return inSlices(rows, (slice) => slice.flatMap(({ value }) => addressesIn(DBUtils.databaseDataToJSData(value))))
}

/**
 * They are read from the tables rather than from the answers: so pictures that a run didn't get to fetch are fetched by
 * the next one.
 */
async function wantedPictures(): Promise<string[]> {
  const tables = (await loadAreas()).flatMap(({ pictures }) => Object.entries(pictures ?? {}))
  const values = await Promise.all(
    tables.flatMap(([table, { columns, of }]) =>
      columns.map((column) =>
        addressesOf(table, column, of).catch((error: unknown) => {
          if (isNeverStored(error)) return []
          throw error
        }),
      ),
    ),
  )
  return [...new Set(values.flat())]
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
