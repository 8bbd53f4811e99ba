import { h, type VNodeChild } from 'vue'
import type { SortOrder } from './sorting'

interface ColumnOf<Row, Key extends keyof Row & string> {
  title: string
  /** A second line of the header, in a lighter colour. */
  dec?: string
  key: Key
  /** In units of 23 px. A number with four digits needs 3.5. */
  width?: number
  /**
   * Keeps the column in place when the table scrolls sideways. Fixed columns must come first; a tap on their
   * cells calls the table's `onClickHandle`.
   */
  fixed?: boolean
  /** A text makes the column sortable: '' until the user sorts by it. The table changes it at each tap. */
  orderBy?: SortOrder | '' | null
  /** Shows the result of `handle` instead of the plain value. */
  custom?: boolean
  handle?: (value: Row[Key], row: Row) => VNodeChild
}

export type TableColumn<Row> = { [Key in keyof Row & string]: ColumnOf<Row, Key> }[keyof Row & string]

const LOW_RATE = 80

type Rate = number | null | undefined

/** Renders a percentage, highlighted if it is below 80. Without a number the cell is empty. */
export const tableHandle = (rate: Rate) =>
  typeof rate === 'number' ? h('span', { class: rate < LOW_RATE && 'warn' }, `${rate}%`) : ''

/** Writes a count in units of 10,000, with up to four decimals. A missing count becomes "0". */
export const conversionHandle = (count?: number | null) => String(Math.round(count || 0) / 10_000)

/**
 * Returns the rows with a 0 for each missing value of a sortable column without `custom`: otherwise its cell would be
 * empty, and sorting would put the row last.
 */
export function withZeroForMissingCounts<Row extends object>(
  rows: readonly Row[],
  columns: readonly TableColumn<Row>[],
): Row[] {
  const counts = columns.filter(({ orderBy, custom }) => orderBy !== undefined && !custom).map(({ key }) => key)
  return rows.map((row) => ({ ...row, ...Object.fromEntries(counts.map((key) => [key, row[key] ?? 0])) }))
}

/** Options for a column of percentages: `{ title: '按时率', key: 'OnTimeRate', ...PERCENTAGE_COLUMN }`. */
export const PERCENTAGE_COLUMN = { custom: true, orderBy: '', handle: tableHandle } as const
