import type { SqlValue, Statement } from '@shell'
import { quote, storable } from './names'
import { jSDataToDatabaseData, storedForms } from './values'

/** Beyond this, the values of a list travel as one. */
const VALUES_MOST = 999

const declare = (column: string) => `${quote(column)} NONE`

export interface ConditionPart {
  placeholder: string
  values: SqlValue[]
}

/** The text that follows "WHERE ", and what is bound in it. */
export function databaseWhereAnalyze(condition: object): ConditionPart {
  const parts = Object.entries(condition).map(([field, wanted]: [string, unknown]) => {
    const values = Array.isArray(wanted) ? wanted.flatMap(storedForms) : storedForms(wanted)
    return Array.isArray(wanted) || values.length > 1
      ? anyOf(quote(field), values)
      : { placeholder: `${quote(field)} = ?`, values }
  })
  return {
    placeholder: parts.map(({ placeholder }) => placeholder).join(' AND '),
    values: parts.flatMap(({ values }) => values),
  }
}

function anyOf(field: string, values: SqlValue[]): ConditionPart {
  // A list without a value is a caller's mistake: the database refuses this, but would find nothing "IN ()".
  if (!values.length) return { placeholder: '(  )', values }
  if (values.length > VALUES_MOST) {
    return { placeholder: `( ${field} IN (SELECT value FROM json_each(?)) )`, values: [JSON.stringify(values)] }
  }
  return { placeholder: `( ${field} IN (${values.map(() => '?').join()}) )`, values }
}

/** The statement, limited to what meets the condition when there is one. */
function where(sql: string, condition?: object | null, values: SqlValue[] = []): Statement {
  if (!condition) return { sql, values }
  const part = databaseWhereAnalyze(condition)
  return { sql: `${sql} WHERE ${part.placeholder}`, values: [...values, ...part.values] }
}

let latest = { table: '', columns: '', sql: '' }

/** Long lists have the same columns in every row, and making their statement anew each time is dear. */
function insertion(table: string, columns: string): string {
  if (latest.table !== table || latest.columns !== columns) {
    const names = columns ? columns.split(',').map(quote) : []
    const sql = `INSERT INTO ${quote(table)} (${names.join()}) VALUES (${names.map(() => '?').join()})`
    latest = { table, columns, sql }
  }
  return latest.sql
}

export interface Insertion<Row> {
  rows: Row[]
  /** Absent when the rows can't be stored. */
  statement?: Statement
  refusal?: Error
}

/** Rows of the same columns that follow each other travel as one statement. */
export function insertions<Row extends object>(table: string, rows: readonly Row[]): Insertion<Row>[] {
  const all: Insertion<Row>[] = []
  let group = { columns: '', rows: [] as Row[], repeated: [] as SqlValue[][] }
  for (const row of rows) {
    try {
      let columns = Object.keys(row).join()
      const stored = group.columns === columns ? row : storable(row)
      if (stored !== row) columns = Object.keys(stored).join()
      const values = Object.values(stored).map(jSDataToDatabaseData)
      if (!group.rows.length || group.columns !== columns) {
        const sql = insertion(table, columns)
        group = { columns, rows: [], repeated: [] }
        all.push({ rows: group.rows, statement: { sql, repeated: group.repeated } })
      }
      group.rows.push(row)
      group.repeated.push(values)
    } catch (error) {
      group = { columns: '', rows: [], repeated: [] }
      all.push({ rows: [row], refusal: error as Error })
    }
  }
  return all
}

export const statements = {
  create: (table: string, columns: readonly string[]): Statement => ({
    sql: `CREATE TABLE IF NOT EXISTS ${quote(table)} (${columns.map(declare).join()})`,
  }),
  columns: (table: string): Statement => ({ sql: 'SELECT name FROM pragma_table_info(?)', values: [table] }),
  addColumn: (table: string, column: string): Statement => ({
    sql: `ALTER TABLE ${quote(table)} ADD ${declare(column)}`,
  }),
  index: (table: string, column: string): Statement => ({
    sql: `CREATE INDEX IF NOT EXISTS "${table}(${column})" ON ${quote(table)} (${quote(column)})`,
  }),
  insert(table: string, record: object): Statement {
    const row = storable(record)
    return { sql: insertion(table, Object.keys(row).join()), values: Object.values(row).map(jSDataToDatabaseData) }
  },
  select: (table: string, condition?: object | null) => where(`SELECT * FROM ${quote(table)}`, condition),
  update(table: string, record: object, condition?: object | null) {
    const row = storable(record)
    const fields = Object.keys(row)
      .map((field) => `${quote(field)} = ?`)
      .join()
    return where(`UPDATE ${quote(table)} SET ${fields}`, condition, Object.values(row).map(jSDataToDatabaseData))
  },
  delete: (table: string, condition?: object | null) => where(`DELETE FROM ${quote(table)}`, condition),
  drop: (table: string): Statement => ({ sql: `DROP TABLE IF EXISTS ${quote(table)}` }),
  like(table: string, search?: object | null): Statement {
    const sql = `SELECT * FROM ${quote(table)}`
    if (!search) return { sql }
    return {
      sql: `${sql} WHERE ${Object.keys(search)
        .map((field) => `${quote(field)} like ?`)
        .join(' AND ')}`,
      values: Object.values(search).map((text) => `%${text}%`),
    }
  },
}
