import type { PagedResult } from '@/app/request'
import type { PagingFields } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isMissingTableOrColumn } from '@/db/neverStored'

/** A list of records on the phone that can be very long. Pages read its rows as the user scrolls. */
export interface StoredList<Row> {
  readonly count: number
  /** Returns a page of the rows that were found at the start. Leaves out rows that have been deleted since. */
  page(page: PagingFields): Promise<PagedResult<Row>>
}

/** SQL by which rows are sorted by their `CreateTime`: servers write times with dashes, with slashes or with a "T". */
export const CREATE_TIME_ORDER = `replace(replace(CreateTime, '-', '/'), 'T', ' ')`

/** Reads columns of the rows that meet at least one of the conditions. */
async function readColumns<Row>(columns: string, table: string, conditions: readonly object[]): Promise<Row[]> {
  if (!conditions.length) return []
  const parts = conditions.map(DBUtils.databaseWhereAnalyze)
  // Adds missing columns: a server may have left out fields without a value, and the query would fail.
  await DBUtils.sql.updateTableColumns(table, ['CreateTime', ...conditions.flatMap(Object.keys)])
  try {
    const { rows } = await DBUtils.sql.execute(
      `SELECT ${columns} FROM ${table} WHERE ${parts.map(({ placeholder }) => `(${placeholder})`).join(' OR ')}`,
      parts.flatMap(({ values }) => values),
    )
    return DBUtils.DBRowsToArray<Row>(rows)
  } catch (error) {
    if (isMissingTableOrColumn(error)) return []
    throw error
  }
}

/**
 * Returns the keys of the rows, newest first. Reads them as one text: as separate rows they would take ten times as
 * long.
 */
async function orderedKeys(table: string, key: string, conditions: readonly object[]): Promise<unknown[]> {
  const [row] = await readColumns<{ keys: string }>(
    `json_group_array(${key} ORDER BY ${CREATE_TIME_ORDER} DESC, rowid DESC) AS keys`,
    table,
    conditions,
  )
  const keys = JSON.parse(row?.keys ?? '[]') as unknown[]
  return [...new Set(keys.map(DBUtils.databaseDataToJSData))]
}

/** Counts the rows that meet at least one of the conditions, without reading them. */
export async function countStoredRows(table: string, key: string, conditions: readonly object[]): Promise<number> {
  const [row] = await readColumns<{ count: number }>(`count(DISTINCT ${key}) AS count`, table, conditions)
  return row?.count ?? 0
}

/** Finds the rows that meet at least one of the conditions, newest first. Without conditions finds nothing. */
export async function findNewestStoredRows<Row extends object>(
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

/** Returns a function that loads a list page by page. Page 1 runs `find` again; further pages continue its result. */
export function createStoredPageLoader<Query, Row>(find: (query: Query) => Promise<StoredList<Row>>) {
  let list: Promise<StoredList<Row>>
  return async (query: Query, page: PagingFields): Promise<PagedResult<Row>> => {
    if (page.PageNumber === 1) list = find(query)
    return (await list).page(page)
  }
}
