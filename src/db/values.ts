import type { SqlValue } from '@shell'
import { stringifyLongLists } from '@/utils/json'

/**
 * Put before a text that would otherwise be read back as another value. A search for a part of the text still finds it.
 */
const MARK = '\u0010'

const ENCODED = /^(object|boolean):/
/**
 * Finds texts that would be read back as another value, and so need the mark. The database turns a text such as "0012"
 * into a number, and ignores what follows a zero character.
 */
const CHANGING = /^(?:\u0010|object:|boolean:|[\t-\r ]*[+-]?(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?[\t-\r ]*(?:\0|$))/
/** The most digits that a stored number keeps exactly. */
const EXACT_DIGITS = 15

/** Converts a value of a record to the form in which the database stores it. */
export function jSDataToDatabaseData(value: unknown): SqlValue {
  switch (typeof value) {
    case 'string':
      return CHANGING.test(value) ? MARK + value : value
    case 'number':
      return value
    case 'boolean':
      return `boolean:[${value ? 1 : 0}]`
    case 'object':
      return `object:[${Array.isArray(value) ? stringifyLongLists(value) : JSON.stringify(value)}]`
    default:
      return null
  }
}

/** The SQL for a column without its marks, to calculate with numbers that a server has sent as text. */
export const sqlForColumnWithoutMark = (column: string) => `ltrim(${column}, '${MARK}')`

/** All stored forms that a condition with this value must find: the number 301 and the text "301" match each other. */
export function matchingStoredValues(value: unknown): SqlValue[] {
  const stored = jSDataToDatabaseData(value)
  if (typeof value === 'number') return [MARK + String(value), value]
  return typeof value === 'string' && stored !== value && isPlainNumber(value) ? [stored, Number(value)] : [stored]
}

/** Converts a stored value back to the value of the record. */
export function databaseDataToJSData(stored: unknown): unknown {
  if (typeof stored !== 'string') return stored ?? null
  if (stored.startsWith(MARK)) return stored.slice(MARK.length)
  const kind = ENCODED.exec(stored)?.[1]
  if (!kind) return stored
  const content = stored.slice(stored.indexOf('[') + 1, stored.lastIndexOf(']'))
  return kind === 'boolean' ? content === '1' : parse(content, stored)
}

/** Converts stored rows back to records. `Object.fromEntries` would take six times as long for thousands of rows. */
export function DBRowsToArray<Row = Record<string, unknown>>(rows: readonly Record<string, unknown>[]): Row[] {
  return rows.map((row) => {
    const record: Record<string, unknown> = {}
    for (const column of Object.keys(row)) record[column] = databaseDataToJSData(row[column])
    return record as Row
  })
}

function isPlainNumber(text: string): boolean {
  const number = Number(text)
  if (String(number) !== text || text.includes('e')) return false
  return Number.isSafeInteger(number) || text.replace(/\D/g, '').length <= EXACT_DIGITS
}

function parse(json: string, otherwise: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return otherwise
  }
}
