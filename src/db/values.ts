import type { SqlValue } from '@shell'
import { jsonOf } from '@/utils/json'

/** Stands before a text that would otherwise come back as something else; a search within texts still finds it. */
const MARK = '\u0010'

const ENCODED = /^(object|boolean):/
/**
 * Texts that a column without a type would give back as something else. What it takes for a number becomes one, and how
 * it was written is forgotten; it reads no further than a zero character.
 */
const CHANGING = /^(?:\u0010|object:|boolean:|[\t-\r ]*[+-]?(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?[\t-\r ]*(?:\0|$))/
/** As many digits as a stored number is certain to give back. */
const EXACT_DIGITS = 15

/** The stored form of a record's value. */
export function jSDataToDatabaseData(value: unknown): SqlValue {
  switch (typeof value) {
    case 'string':
      return CHANGING.test(value) ? MARK + value : value
    case 'number':
      return value
    case 'boolean':
      return `boolean:[${value ? 1 : 0}]`
    case 'object':
      return `object:[${Array.isArray(value) ? jsonOf(value) : JSON.stringify(value)}]`
    default:
      return null
  }
}

/** A column for the database to reckon with: some servers write numbers as text. */
export const unmarked = (column: string) => `ltrim(${column}, '${MARK}')`

/** All that a condition on this value has to find: a text of digits and the number that it names match each other. */
export function storedForms(value: unknown): SqlValue[] {
  const stored = jSDataToDatabaseData(value)
  if (typeof value === 'number') return [MARK + String(value), value]
  return typeof value === 'string' && stored !== value && isPlainNumber(value) ? [stored, Number(value)] : [stored]
}

/** The value of a record from its stored form. */
export function databaseDataToJSData(stored: unknown): unknown {
  if (typeof stored !== 'string') return stored ?? null
  if (stored.startsWith(MARK)) return stored.slice(MARK.length)
  const kind = ENCODED.exec(stored)?.[1]
  if (!kind) return stored
  const content = stored.slice(stored.indexOf('[') + 1, stored.lastIndexOf(']'))
  return kind === 'boolean' ? content === '1' : parse(content, stored)
}

/** Each page that opens runs this anew, on thousands of rows: pairs of names and values would take it six times as long. */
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
