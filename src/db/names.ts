import { logHandledError } from '@/utils/debugLog'

const PLAIN_NAME = /^[a-z_][a-z0-9_]{0,99}$/i

export const canBeColumn = (name: string) => PLAIN_NAME.test(name)

/** Quotes the name of a table or field for SQL: names from the server's records may be SQL keywords. */
export function quoteName(name: string): string {
  if (!canBeColumn(name)) throw new Error(`"${name}" can't be the name of a table or field`)
  return `"${name}"`
}

const told = new Set<string>()

/** Logs that these fields of records aren't stored; the same names only once. */
export function logOmittedFields(names: readonly string[]) {
  const text = names.slice(0, 5).join(', ').slice(0, 200)
  if (told.has(text)) return
  told.add(text)
  logHandledError(`left out of records: ${text}`, 'db')
}

/** The record without these fields. Ignores letter case. */
export function withoutFields<Row extends object>(row: Row, fields: readonly string[]): Row {
  const left = new Set(fields.map((name) => name.toLowerCase()))
  return Object.fromEntries(Object.entries(row).filter(([name]) => !left.has(name.toLowerCase()))) as Row
}

/**
 * The record without the fields that can't be stored. Of "createrid" and "CreaterID", which are one column, the later
 * one stays: a server adds its own values after those that it was sent.
 */
export function withoutInvalidFields<Row extends object>(row: Row): Row {
  const names = Object.keys(row)
  const latest = new Map(names.map((name) => [name.toLowerCase(), name]))
  const odd = names.filter((name) => !canBeColumn(name) || latest.get(name.toLowerCase()) !== name)
  if (!odd.length) return row
  logOmittedFields(odd)
  const left = new Set(odd)
  return Object.fromEntries(Object.entries(row).filter(([name]) => !left.has(name))) as Row
}
