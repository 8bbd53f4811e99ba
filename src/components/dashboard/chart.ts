export interface Slice {
  name: string
  value: number
  color: string
}

export interface Series {
  name: string
  /** One for each category. */
  values: readonly number[]
  color: string
  /** Points with a line in place of bars. */
  isLine?: boolean
  /** Behind each number. A rate ("%") has an axis from 0 to 100, at the right when others have the left one. */
  unit?: string
}

/** "columns" stand, with lines over them if wanted; "bars" lie, the first category at the top. */
export type Chart =
  | { kind: 'pie' | 'doughnut'; slices: readonly Slice[] }
  | { kind: 'columns' | 'bars'; categories: readonly string[]; series: readonly Series[]; isStacked?: boolean }

export const hasSlices = (chart: Chart): chart is Extract<Chart, { slices: unknown }> => 'slices' in chart

export const isEmpty = (chart: Chart) =>
  (hasSlices(chart) ? !chart.slices.some(({ value }) => value > 0) : !chart.categories.length)

export const shareOf = (value: number, slices: readonly Slice[]) => {
  const sum = slices.reduce((total, slice) => total + slice.value, 0)
  return `${sum ? Number(((value / sum) * 100).toFixed(1)) : 0}%`
}

const INTERVALS = 5

/** Every axis has five intervals, so that the lines of two axes meet. */
export function axisFor(series: readonly Series[], isStacked = false) {
  if (series.every(({ unit }) => unit === '%')) return { max: 100, stepSize: 20 }
  const count = Math.max(0, ...series.map(({ values }) => values.length))
  const heights = isStacked
    ? Array.from({ length: count }, (_, index) => series.reduce((sum, { values }) => sum + (values[index] ?? 0), 0))
    : series.flatMap(({ values }) => values)
  const stepSize = Math.max(1, Math.ceil(Math.max(0, ...heights) / INTERVALS))
  return { max: stepSize * INTERVALS, stepSize }
}

/** What a chart says, as rows of a table: the head first. */
export function tableOf(chart: Chart): string[][] {
  if (hasSlices(chart)) {
    const { slices } = chart
    return [['名称', '数值', '占比'], ...slices.map(({ name, value }) => [name, String(value), shareOf(value, slices)])]
  }
  const { categories, series } = chart
  const cells = (index: number) => series.map(({ values, unit = '' }) => `${values[index] ?? 0}${unit}`)
  return [['', ...series.map(({ name }) => name)], ...categories.map((category, index) => [category, ...cells(index)])]
}
