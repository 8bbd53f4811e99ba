export interface ChartSlice {
  name: string
  value: number
  color: string
}

export interface RingChart {
  kind: 'pie' | 'doughnut'
  slices: readonly ChartSlice[]
  /** `inside`: values in the slices. `beside`: names and shares beside the ring. `shares`: only shares beside it. */
  labels?: 'inside' | 'beside' | 'shares' | 'none'
  /** Decimals of the shares. By default shares have at most one. */
  decimals?: number
  /** Inner and outer radius, in percent of the available radius. */
  radii?: readonly [inner: number, outer: number]
  /** Lines of text in the middle of the ring. The last one is emphasised. */
  centre?: readonly string[]
}

export interface ChartSeries {
  name: string
  /** The values of the categories, in their order. */
  values: readonly number[]
  /** The labels of the values, in place of the numbers themselves. */
  texts?: readonly (number | string)[]
  color: string
  /** The colour of the value labels. By default they are dark. */
  textColor?: string
  /** Draws a line with points instead of columns. */
  isLine?: boolean
  /** Decimals of the value labels. By default numbers are written as they are. */
  decimals?: number
  /** Written after each number. In column charts, series with "%" have an axis of their own, from 0 to 100. */
  unit?: string
}

/** A chart with vertical columns, lines, or both. */
export interface ColumnChart {
  kind: 'columns'
  categories: readonly string[]
  series: readonly ChartSeries[]
  /** Written below the columns instead of the categories' names. A touch shows the whole name. */
  shortNames?: readonly string[]
  /** Rotates the names below the columns by this many degrees, so that all have room. */
  nameRotation?: number
  /** Draws the axes even if there are no categories, instead of a notice. */
  hasAxes?: boolean
  /** Writes only the 0 at the left axis. */
  hasBareAxis?: boolean
  /** A touch anywhere shows the figures of the nearest category, and two lines that cross there. */
  hasCrossPointer?: boolean
}

/** A chart with horizontal bars, the first category at the top. */
export interface BarChart {
  kind: 'bars'
  categories: readonly string[]
  series: readonly ChartSeries[]
  isStacked?: boolean
  /** Breaks the names beside the bars into lines of this many letters. By default each name has one line. */
  lettersPerLine?: number
}

export type Chart = RingChart | ColumnChart | BarChart

export const isRingChart = (chart: Chart): chart is RingChart => 'slices' in chart

/**
 * A ring with a text in its middle is drawn even without values. So are horizontal bars, which then show their axis.
 */
export function isChartEmpty(chart: Chart): boolean {
  if (isRingChart(chart)) return !chart.centre && !chart.slices.some(({ value }) => value > 0)
  return chart.kind === 'columns' && !chart.hasAxes && !chart.categories.length
}

const sumOf = (slices: readonly Pick<ChartSlice, 'value'>[]) => slices.reduce((total, { value }) => total + value, 0)

export function sliceShareText(value: number, slices: readonly ChartSlice[], decimals?: number): string {
  const sum = sumOf(slices)
  const share = sum ? (value / sum) * 100 : 0
  return `${decimals === undefined ? Number(share.toFixed(1)) : share.toFixed(decimals)}%`
}

const REST = '其他'

/**
 * Converts rows to slices, coloured in order. The rows after the first `most` become one slice in the last colour. If
 * their sum is 0, that slice is left out, unless `always` is set and there are other slices.
 */
export function createChartSlices(
  rows: readonly Pick<ChartSlice, 'name' | 'value'>[],
  colors: readonly string[],
  most = rows.length,
  always = false,
): ChartSlice[] {
  const colorAt = (place: number) => colors[place < colors.length ? place : place % (colors.length - 1)]!
  const slices = rows.slice(0, most).map(({ name, value }, place) => ({ name, value, color: colorAt(place) }))
  const value = sumOf(rows.slice(most))
  return value > 0 || (always && slices.length) ? [...slices, { name: REST, value, color: colors.at(-1)! }] : slices
}

export const chartNumberText = (value: number, { decimals, unit = '' }: Pick<ChartSeries, 'decimals' | 'unit'>) =>
  `${decimals === undefined ? value : value.toFixed(decimals)}${unit}`

/** The label of the value at `index`. */
export const seriesValueText = (series: ChartSeries, index: number) =>
  series.texts ? `${series.texts[index]}${series.unit ?? ''}` : chartNumberText(series.values[index] ?? 0, series)

const INTERVALS = 5
const PERCENT = { max: 100, stepSize: 20 }

const isRate = (series: readonly ChartSeries[]) => series.every(({ unit }) => unit === '%')

/** The value axis of a column chart. It has five intervals, so that the grid lines of two axes coincide. */
export function axisWithFiveIntervals(series: readonly ChartSeries[]) {
  if (isRate(series)) return PERCENT
  const stepSize = Math.max(1, Math.ceil(Math.max(0, ...series.flatMap(({ values }) => values)) / INTERVALS))
  return { max: stepSize * INTERVALS, stepSize }
}

/** The axis of horizontal bars has round numbers, and ends where the longest bar has room. */
export function barChartAxis({ categories, series, isStacked }: BarChart) {
  if (isRate(series)) return PERCENT
  const lengthOf = (_: string, index: number) => {
    const values = series.map(({ values: all }) => all[index] ?? 0)
    return isStacked ? values.reduce((sum, value) => sum + value, 0) : Math.max(0, ...values)
  }
  const longest = categories.map(lengthOf).reduce((most, length) => Math.max(most, length), 1)
  const power = 10 ** Math.floor(Math.log10(longest / INTERVALS))
  const stepSize = Math.max(1, [1, 2, 5, 10].find((step) => step * power * INTERVALS >= longest)! * power)
  return { max: Math.ceil(longest / stepSize) * stepSize, stepSize }
}

const MAX_NAME_LENGTH = 40

/** Shortens long names in the drawing. The table for screen readers has the whole name. */
export const shortenChartName = (name: string) =>
  name.length > MAX_NAME_LENGTH ? `${name.slice(0, MAX_NAME_LENGTH - 1)}…` : name

const wrapped = (name: string, wrap: number): string[] =>
  name.length > wrap ? [name.slice(0, wrap), ...wrapped(name.slice(wrap), wrap)] : [name]

/** Splits a name into lines of `wrap` letters, after shortening it if it is long. */
export const chartNameLines = (name: string, wrap = Infinity): string[] => wrapped(shortenChartName(name), wrap)

/** The figures of a chart as rows of a table, beginning with the header. */
export function chartAsTable(chart: Chart): string[][] {
  if (isRingChart(chart)) {
    const { slices, decimals } = chart
    const rows = slices.map(({ name, value }) => [name, String(value), sliceShareText(value, slices, decimals)])
    return [['名称', '数值', '占比'], ...rows]
  }
  const { categories, series } = chart
  const cells = (index: number) => series.map((each) => seriesValueText(each, index))
  const rows = categories.map((category, index) => [category, ...cells(index)])
  // Leaves out categories that have neither a name nor values: they only fill up the drawing.
  const isMeant = (_: unknown, index: number) =>
    categories[index] !== '' || series.some(({ values }) => index in values)
  return [['', ...series.map(({ name }) => name)], ...rows.filter(isMeant)]
}
