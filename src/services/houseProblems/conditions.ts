import type { SqlValue } from '@shell'
import { DBUtils } from '@/db'
import { isMissingTableOrColumn } from '@/db/neverStored'
import { HOUSE_PROBLEM_TABLE } from './plan'

/** An SQL condition, with the values for its question marks. */
export interface SqlCondition {
  placeholder: string
  values: readonly SqlValue[]
}

export const sqlCondition = (fields: object): SqlCondition => DBUtils.databaseWhereAnalyze(fields)

export const joinConditions = (parts: readonly SqlCondition[], word: 'AND' | 'OR' = 'AND'): SqlCondition => ({
  placeholder: `(${parts.map(({ placeholder }) => placeholder).join(` ${word} `)})`,
  values: parts.flatMap(({ values }) => values),
})

/** Reads the rows that meet the condition. Returns none when the table or a column doesn't exist yet. */
export async function readRowsIfTableExists<Row>(
  table: string,
  select: string,
  { placeholder, values }: SqlCondition,
  more = '',
  moreValues: SqlValue[] = [],
): Promise<Row[]> {
  try {
    const { rows } = await DBUtils.sql.execute(`SELECT ${select} FROM ${table} WHERE ${placeholder} ${more}`, [
      ...values,
      ...moreValues,
    ])
    return DBUtils.DBRowsToArray<Row>(rows)
  } catch (error) {
    if (isMissingTableOrColumn(error)) return []
    throw error
  }
}

/** Columns that SQL statements name. They may have to be added: the server leaves out fields without a value. */
const NEEDED_COLUMNS = [
  'CreateTime',
  'BuildingID',
  'BuildingName',
  'BuildingUnitName',
  'FloorName',
  'RoomName',
  'CheckProblemType',
  'RectificationID',
  'RectificationOrgID',
  'CheckItemName',
  'ProblemDescription',
  'ProblemSupplement',
  'ProjectPicUrl',
]

export async function readHouseProblemRows<Row>(
  select: string,
  ...rest: [condition: SqlCondition, more?: string, moreValues?: SqlValue[]]
) {
  await DBUtils.sql.updateTableColumns(HOUSE_PROBLEM_TABLE, [...NEEDED_COLUMNS])
  return readRowsIfTableExists<Row>(HOUSE_PROBLEM_TABLE, select, ...rest)
}
