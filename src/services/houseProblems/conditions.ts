import type { SqlValue } from '@shell'
import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'
import { PROBLEMS } from './plan'

/** An SQL condition, with the values for its question marks. */
export interface Condition {
  placeholder: string
  values: readonly SqlValue[]
}

export const where = (fields: object): Condition => DBUtils.databaseWhereAnalyze(fields)

export const join = (parts: readonly Condition[], word: 'AND' | 'OR' = 'AND'): Condition => ({
  placeholder: `(${parts.map(({ placeholder }) => placeholder).join(` ${word} `)})`,
  values: parts.flatMap(({ values }) => values),
})

/** Reads the rows that meet the condition. Returns none when the table or a column doesn't exist yet. */
export async function read<Row>(
  table: string,
  select: string,
  { placeholder, values }: Condition,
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
    if (isNeverStored(error)) return []
    throw error
  }
}

/** Columns that statements name. The table lacks those for fields that the server has always left out as empty. */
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

export async function readProblems<Row>(
  select: string,
  ...rest: [condition: Condition, more?: string, moreValues?: SqlValue[]]
) {
  await DBUtils.sql.updateTableColumns(PROBLEMS, [...NEEDED_COLUMNS])
  return read<Row>(PROBLEMS, select, ...rest)
}
