import type { Bars } from '@/components/dashboard'
import { sumCounts } from '@/utils/numbers'

export const GREEN = '#5BCC85'

export interface Drawn<Row> {
  /** The rows, in the order of their bars. */
  rows: readonly Row[]
  chart: Bars
}

export interface Part<Row> {
  name: string
  color: string
  value: (row: Row) => number
}

/** Creates a chart with one bar for each row, the longest at the top. Several `parts` are joined to one bar. */
export function barsOf<Row>(
  answer: readonly Row[],
  nameOf: (row: Row) => string | null,
  parts: readonly Part<Row>[],
  options: { unit?: string; wrap?: number } = {},
): Drawn<Row> {
  const { unit, wrap } = options
  const lengthOf = (row: Row) => sumCounts(...parts.map(({ value }) => value(row)))
  const rows = [...answer].sort((one, other) => lengthOf(other) - lengthOf(one))
  return {
    rows,
    chart: {
      kind: 'bars',
      categories: rows.map((row) => nameOf(row) ?? ''),
      isStacked: parts.length > 1,
      wrap,
      series: parts.map(({ name, color, value }) => ({
        name,
        color,
        unit,
        values: rows.map((row) => sumCounts(value(row))),
      })),
    },
  }
}
