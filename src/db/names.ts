import { showErrorTips } from '@/utils/debugLog'

const PLAIN_NAME = /^[a-z_][a-z0-9_]{0,99}$/i

export const canBeColumn = (name: string) => PLAIN_NAME.test(name)

/** Names come from the server's records, and some of them are words of SQL. */
export function quote(name: string): string {
  if (!canBeColumn(name)) throw new Error(`"${name}" can't be the name of a table or field`)
  return `"${name}"`
}

const told = new Set<string>()

/** Notes, once, that records come without these fields. */
export function tellLeftOut(names: readonly string[]) {
  const text = names.slice(0, 5).join(', ').slice(0, 200)
  if (told.has(text)) return
  told.add(text)
  showErrorTips(`left out of records: ${text}`, 'db')
}

/** The record without these fields, whatever their letter case. */
export function without<Row extends object>(row: Row, fields: readonly string[]): Row {
  const left = new Set(fields.map((name) => name.toLowerCase()))
  return Object.fromEntries(Object.entries(row).filter(([name]) => !left.has(name.toLowerCase()))) as Row
}

/**
 * Anybody may have put a field into a record of the server. One that can't be a column costs only itself. Of "createrid"
 * and "CreaterID", which are one column, the later counts: what a server knows by itself it adds to what it was sent.
 */
export function storable<Row extends object>(row: Row): Row {
  const names = Object.keys(row)
  const latest = new Map(names.map((name) => [name.toLowerCase(), name]))
  const odd = names.filter((name) => !canBeColumn(name) || latest.get(name.toLowerCase()) !== name)
  if (!odd.length) return row
  tellLeftOut(odd)
  const left = new Set(odd)
  return Object.fromEntries(Object.entries(row).filter(([name]) => !left.has(name))) as Row
}
