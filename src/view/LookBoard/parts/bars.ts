import type { BarChart } from '@/components/dashboard'
import { sumCounts } from '@/utils/numbers'

export const BAR_GREEN = '#5BCC85'

export interface RowsWithBarChart<Row> {
  /** The rows, in the order of their bars. */
  rows: readonly Row[]
  chart: BarChart
}

export interface StackedBarPart<Row> {
  name: string
  color: string
  value: (row: Row) => number
}

/** Creates a chart with one bar for each row, the longest at the top. Several `parts` are joined to one bar. */
export function createSortedBarChart<Row>(
  answer: readonly Row[],
  nameOf: (row: Row) => string | null,
  parts: readonly StackedBarPart<Row>[],
  options: { unit?: string; lettersPerLine?: number } = {},
): RowsWithBarChart<Row> {
  const { unit, lettersPerLine } = options
  const lengthOf = (row: Row) => sumCounts(...parts.map(({ value }) => value(row)))
  const rows = [...answer].sort((one, other) => lengthOf(other) - lengthOf(one))
  return {
    rows,
    chart: {
      kind: 'bars',
      categories: rows.map((row) => nameOf(row) ?? ''),
      isStacked: parts.length > 1,
      lettersPerLine,
      series: parts.map(({ name, color, value }) => ({
        name,
        color,
        unit,
        values: rows.map((row) => sumCounts(value(row))),
      })),
    },
  }
}
