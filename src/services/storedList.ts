import type { PagedResult } from '@/app/request'
import type { Page } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'

/** A list of any length on the phone: its rows are read as far as they come in sight. */
export interface StoredList<Row> {
  readonly count: number
  /** It goes on with the rows with which it began, but for those that have left the phone meanwhile. */
  page(page: Page): Promise<PagedResult<Row>>
}

/** Reads the columns of the rows that meet one of the conditions. */
async function found<Row>(columns: string, table: string, conditions: readonly object[]): Promise<Row[]> {
  if (!conditions.length) return []
  const parts = conditions.map(DBUtils.databaseWhereAnalyze)
  // A server may leave out fields that have no value, and then no column stands for them.
  await DBUtils.sql.updateTableColumns(table, ['CreateTime', ...conditions.flatMap(Object.keys)])
  try {
    const { rows } = await DBUtils.sql.execute(
      `SELECT ${columns} FROM ${table} WHERE ${parts.map(({ placeholder }) => `(${placeholder})`).join(' OR ')}`,
      parts.flatMap(({ values }) => values),
    )
    return DBUtils.DBRowsToArray<Row>(rows)
  } catch (error) {
    if (isNeverStored(error)) return []
    throw error
  }
}

/** They travel as one text: a page takes ten times as long to receive as many rows. */
async function orderedKeys(table: string, key: string, conditions: readonly object[]): Promise<unknown[]> {
  // Servers write times with dashes or with slashes.
  const [row] = await found<{ keys: string }>(
    `json_group_array(${key} ORDER BY replace(replace(CreateTime, '-', '/'), 'T', ' ') DESC, rowid DESC) AS keys`,
    table,
    conditions,
  )
  const keys = JSON.parse(row?.keys ?? '[]') as unknown[]
  return [...new Set(keys.map(DBUtils.databaseDataToJSData))]
}

/** How many rows meet one of the conditions; nothing else of them is read. */
export async function countStored(table: string, key: string, conditions: readonly object[]): Promise<number> {
  const [row] = await found<{ count: number }>(`count(DISTINCT ${key}) AS count`, table, conditions)
  return row?.count ?? 0
}

/** The rows that meet one of the conditions, the newest first; none without a condition. */
export async function newestStored<Row extends object>(
  table: string,
  key: keyof Row & string,
  conditions: readonly object[],
): Promise<StoredList<Row>> {
  const keys = await orderedKeys(table, key, conditions)
  return {
    count: keys.length,
    async page({ PageNumber, PageSize }) {
      const near = keys.slice((PageNumber - 1) * PageSize, PageNumber * PageSize)
      const rows = near.length ? await DBUtils.sql.select<Row>(table, { [key]: near }) : []
      const byKey = new Map(rows.map((row) => [row[key] as unknown, row]))
      return {
        Items: near.flatMap((each) => byKey.get(each) ?? []),
        CurrentPage: PageNumber,
        TotalPages: Math.ceil(keys.length / PageSize),
        TotalItems: keys.length,
      }
    },
  }
}

/** Loads the pages of a list, which is looked up anew with each first page. */
export function storedPages<Query, Row>(find: (query: Query) => Promise<StoredList<Row>>) {
  let found: Promise<StoredList<Row>>
  return async (query: Query, page: Page): Promise<PagedResult<Row>> => {
    if (page.PageNumber === 1) found = find(query)
    return (await found).page(page)
  }
}
