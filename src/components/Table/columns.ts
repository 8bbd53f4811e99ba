interface ColumnOf<Row, Key extends keyof Row & string> {
  title: string
  /** A second, quiet line of the header. */
  dec?: string
  key: Key
  /** In px. */
  width?: number
  /** The user may sort by this column's numbers. */
  sort?: boolean
  format?: (value: Row[Key], row: Row) => string
  /** Whether the cell stands out as a warning. */
  warn?: (value: Row[Key], row: Row) => boolean
}

export type Column<Row> = { [Key in keyof Row & string]: ColumnOf<Row, Key> }[keyof Row & string]

const LOW_RATE = 80

type Rate = number | null | undefined

/** What makes a column one of percentages: `{ title: '按时率', key: 'OnTimeRate', ...rate }`. Without one it is blank. */
export const rate = {
  format: (value: Rate) => (typeof value === 'number' ? `${value}%` : ''),
  warn: (value: Rate) => typeof value === 'number' && value < LOW_RATE,
}
