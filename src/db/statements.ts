import type { SqlValue, Statement } from '@shell'
import { quoteName, withoutInvalidFields } from './names'
import { jSDataToDatabaseData, matchingStoredValues } from './values'

/** The most values of a condition that are bound one by one. A longer list is bound as one JSON text. */
const MAX_BOUND_VALUES = 999

const declare = (column: string) => `${quoteName(column)} NONE`

export interface ConditionPart {
  placeholder: string
  values: SqlValue[]
}

/** The SQL text that follows "WHERE ", and the values for its placeholders. */
export function databaseWhereAnalyze(condition: object): ConditionPart {
  const parts = Object.entries(condition).map(([field, wanted]: [string, unknown]) => {
    const values = Array.isArray(wanted) ? wanted.flatMap(matchingStoredValues) : matchingStoredValues(wanted)
    return Array.isArray(wanted) || values.length > 1
      ? anyOf(quoteName(field), values)
      : { placeholder: `${quoteName(field)} = ?`, values }
  })
  return {
    placeholder: parts.map(({ placeholder }) => placeholder).join(' AND '),
    values: parts.flatMap(({ values }) => values),
  }
}

function anyOf(field: string, values: SqlValue[]): ConditionPart {
  // An empty list is a caller's mistake. The database rejects "(  )", while "IN ()" would silently find nothing.
  if (!values.length) return { placeholder: '(  )', values }
  if (values.length > MAX_BOUND_VALUES) {
    return { placeholder: `( ${field} IN (SELECT value FROM json_each(?)) )`, values: [JSON.stringify(values)] }
  }
  return { placeholder: `( ${field} IN (${values.map(() => '?').join()}) )`, values }
}

/** Adds the condition, if there is one, to a statement. `values` are those of the statement itself. */
function where(sql: string, condition?: object | null, values: SqlValue[] = []): Statement {
  if (!condition) return { sql, values }
  const part = databaseWhereAnalyze(condition)
  return { sql: `${sql} WHERE ${part.placeholder}`, values: [...values, ...part.values] }
}

let latest = { table: '', columns: '', sql: '' }

/** Reuses the latest statement if table and columns are the same: in long lists, building it for each row is slow. */
function insertion(table: string, columns: string): string {
  if (latest.table !== table || latest.columns !== columns) {
    const names = columns ? columns.split(',').map(quoteName) : []
    const sql = `INSERT INTO ${quoteName(table)} (${names.join()}) VALUES (${names.map(() => '?').join()})`
    latest = { table, columns, sql }
  }
  return latest.sql
}

export interface RowInsertion<Row> {
  rows: Row[]
  /** Missing if the rows can't be stored; `refusal` then says why. */
  statement?: Statement
  refusal?: Error
}

/** Creates the statements that insert the rows. Successive rows with the same columns share one statement. */
export function createInsertStatements<Row extends object>(table: string, rows: readonly Row[]): RowInsertion<Row>[] {
  const all: RowInsertion<Row>[] = []
  let group = { columns: '', rows: [] as Row[], valueLists: [] as SqlValue[][] }
  for (const row of rows) {
    try {
      let columns = Object.keys(row).join()
      const stored = group.columns === columns ? row : withoutInvalidFields(row)
      if (stored !== row) columns = Object.keys(stored).join()
      const values = Object.values(stored).map(jSDataToDatabaseData)
      if (!group.rows.length || group.columns !== columns) {
        const sql = insertion(table, columns)
        group = { columns, rows: [], valueLists: [] }
        all.push({ rows: group.rows, statement: { sql, valueLists: group.valueLists } })
      }
      group.rows.push(row)
      group.valueLists.push(values)
    } catch (error) {
      group = { columns: '', rows: [], valueLists: [] }
      all.push({ rows: [row], refusal: error as Error })
    }
  }
  return all
}

export const sqlStatements = {
  create: (table: string, columns: readonly string[]): Statement => ({
    sql: `CREATE TABLE IF NOT EXISTS ${quoteName(table)} (${columns.map(declare).join()})`,
  }),
  columns: (table: string): Statement => ({ sql: 'SELECT name FROM pragma_table_info(?)', values: [table] }),
  addColumn: (table: string, column: string): Statement => ({
    sql: `ALTER TABLE ${quoteName(table)} ADD ${declare(column)}`,
  }),
  index: (table: string, column: string): Statement => ({
    sql: `CREATE INDEX IF NOT EXISTS "${table}(${column})" ON ${quoteName(table)} (${quoteName(column)})`,
  }),
  insert(table: string, record: object): Statement {
    const row = withoutInvalidFields(record)
    return { sql: insertion(table, Object.keys(row).join()), values: Object.values(row).map(jSDataToDatabaseData) }
  },
  select: (table: string, condition?: object | null) => where(`SELECT * FROM ${quoteName(table)}`, condition),
  update(table: string, record: object, condition?: object | null) {
    const row = withoutInvalidFields(record)
    const fields = Object.keys(row)
      .map((field) => `${quoteName(field)} = ?`)
      .join()
    return where(`UPDATE ${quoteName(table)} SET ${fields}`, condition, Object.values(row).map(jSDataToDatabaseData))
  },
  delete: (table: string, condition?: object | null) => where(`DELETE FROM ${quoteName(table)}`, condition),
  drop: (table: string): Statement => ({ sql: `DROP TABLE IF EXISTS ${quoteName(table)}` }),
  like(table: string, search?: object | null): Statement {
    const sql = `SELECT * FROM ${quoteName(table)}`
    if (!search) return { sql }
    return {
      sql: `${sql} WHERE ${Object.keys(search)
        .map((field) => `${quoteName(field)} like ?`)
        .join(' AND ')}`,
      values: Object.values(search).map((text) => `%${text}%`),
    }
  },
}
