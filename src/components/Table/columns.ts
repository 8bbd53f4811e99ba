import { h, type VNodeChild } from 'vue'
import type { Order } from './sorting'

interface ColumnOf<Row, Key extends keyof Row & string> {
  title: string
  /** A second, quiet line of the header. */
  dec?: string
  key: Key
  /** In units of the table: a number of four digits takes 3.5. */
  width?: number
  /** Stays in place while the others move sideways. These columns come first, and open their row. */
  fixed?: boolean
  /** '' for a column that can be sorted and isn't yet. The table turns it at each tap. */
  orderBy?: Order | '' | null
  /** The cell shows what `handle` makes of it. */
  custom?: boolean
  handle?: (value: Row[Key], row: Row) => VNodeChild
}

export type Column<Row> = { [Key in keyof Row & string]: ColumnOf<Row, Key> }[keyof Row & string]

const LOW_RATE = 80

type Rate = number | null | undefined

/** A rate in percent, which warns when it is low; blank without one. */
export const tableHandle = (rate: Rate) =>
  typeof rate === 'number' ? h('span', { class: rate < LOW_RATE && 'warn' }, `${rate}%`) : ''

/** A count in ten thousands, with up to four decimals; 0 where the server leaves it out. */
export const conversionHandle = (count?: number | null) => String(Math.round(count || 0) / 10_000)

/** The rows with a 0 for each count that the server leaves out, so that it can be read and sorted like the others. */
export function withCounts<Row extends object>(rows: readonly Row[], columns: readonly Column<Row>[]): Row[] {
  const counts = columns.filter(({ orderBy, custom }) => orderBy !== undefined && !custom).map(({ key }) => key)
  return rows.map((row) => ({ ...row, ...Object.fromEntries(counts.map((key) => [key, row[key] ?? 0])) }))
}

/** What makes a column one of percentages: `{ title: '按时率', key: 'OnTimeRate', ...rate }`. */
export const rate = { custom: true, orderBy: '', handle: tableHandle } as const
