import { DBUtils } from '@/db'

/**
 * Reads thousands of rows in a third of the time that `select` takes, because the database sends them as one text.
 * Unsuitable for fractions, which could lose their last digits.
 */
export async function selectManyRows<Row>(table: string, condition: object): Promise<Row[]> {
  const columns = await DBUtils.sql.execute('SELECT name FROM pragma_table_info(?)', [table])
  const names = columns.rows.map(({ name }) => String(name))
  if (!names.length) return []
  const { placeholder, values } = DBUtils.databaseWhereAnalyze(condition)
  const fields = names.map((name) => `"${name}"`).join()
  const {
    rows: [answer],
  } = await DBUtils.sql.execute(
    `SELECT json_group_array(json_array(${fields})) AS list FROM "${table}" WHERE ${placeholder}`,
    values,
  )
  const rows = JSON.parse(answer!.list as string) as unknown[][]
  return DBUtils.DBRowsToArray<Row>(
    rows.map((row) => Object.fromEntries(row.map((value, index) => [names[index]!, value]))),
  )
}
