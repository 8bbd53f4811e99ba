export interface Slice {
  name: string
  value: number
  color: string
}

export interface Ring {
  kind: 'pie' | 'doughnut'
  slices: readonly Slice[]
  /** The values stand in the slices, or the names and shares, or the shares alone, beside them. */
  labels?: 'inside' | 'beside' | 'shares' | 'none'
  /** Of the shares; without it they have one at most. */
  decimals?: number
  /** The inner and the outer radius, in percent of what there is room for. */
  radii?: readonly [inner: number, outer: number]
  /** Lines in the middle, the last of which stands out. */
  centre?: readonly string[]
}

export interface Series {
  name: string
  /** One for each category. */
  values: readonly number[]
  /** The same as they are written, where neither `decimals` nor the numbers themselves tell. */
  texts?: readonly (number | string)[]
  color: string
  /** Of the numbers at the values; dark without it. */
  textColor?: string
  /** Points with a line in place of bars. */
  isLine?: boolean
  /** How many each number is written with; without it, as it is. */
  decimals?: number
  /** Behind each number. A rate ("%") has an axis from 0 to 100, at the right when others have the left one. */
  unit?: string
}

/** They stand, with lines over them if wanted. */
export interface Crossed {
  kind: 'columns'
  categories: readonly string[]
  series: readonly Series[]
  /** By so many degrees the names under columns lean, so that all have room. */
  lean?: number
  /** The axes stand without columns, too. */
  hasAxes?: boolean
  /** The left axis has nothing but its 0, since there is nothing to measure. */
  hasBareAxis?: boolean
  /** A touch anywhere tells the figures of the nearest category, where two lines cross. */
  hasPointer?: boolean
}

/** They lie, the first category at the top. */
export interface Bars {
  kind: 'bars'
  categories: readonly string[]
  series: readonly Series[]
  isStacked?: boolean
  /** So many letters of a name stand beside a bar on one line; without it, all. */
  wrap?: number
}

export type Chart = Ring | Crossed | Bars

export const hasSlices = (chart: Chart): chart is Ring => 'slices' in chart

/** A ring with words in its middle says something without slices, too, and bars have their axis. */
export function isEmpty(chart: Chart): boolean {
  if (hasSlices(chart)) return !chart.centre && !chart.slices.some(({ value }) => value > 0)
  return chart.kind === 'columns' && !chart.hasAxes && !chart.categories.length
}

const sumOf = (slices: readonly Pick<Slice, 'value'>[]) => slices.reduce((total, { value }) => total + value, 0)

export function shareOf(value: number, slices: readonly Slice[], decimals?: number): string {
  const sum = sumOf(slices)
  const share = sum ? (value / sum) * 100 : 0
  return `${decimals === undefined ? Number(share.toFixed(1)) : share.toFixed(decimals)}%`
}

const REST = '其他'

/**
 * Rows as slices, each in the colour of its place. With `most` the others are one slice in the last colour: where there
 * is something left, or `always`.
 */
export function slicesFrom(
  rows: readonly Pick<Slice, 'name' | 'value'>[],
  colors: readonly string[],
  most = rows.length,
  always = false,
): Slice[] {
  const colorAt = (place: number) => colors[place < colors.length ? place : place % (colors.length - 1)]!
  const slices = rows.slice(0, most).map(({ name, value }, place) => ({ name, value, color: colorAt(place) }))
  const value = sumOf(rows.slice(most))
  return value > 0 || (always && slices.length) ? [...slices, { name: REST, value, color: colors.at(-1)! }] : slices
}

export const numberText = (value: number, { decimals, unit = '' }: Pick<Series, 'decimals' | 'unit'>) =>
  `${decimals === undefined ? value : value.toFixed(decimals)}${unit}`

/** What stands at one of the values. */
export const valueText = (series: Series, index: number) =>
  series.texts ? `${series.texts[index]}${series.unit ?? ''}` : numberText(series.values[index] ?? 0, series)

const INTERVALS = 5
const PERCENT = { max: 100, stepSize: 20 }

const isRate = (series: readonly Series[]) => series.every(({ unit }) => unit === '%')

/** Every axis has five intervals, so that the lines of two axes meet. */
export function axisFor(series: readonly Series[]) {
  if (isRate(series)) return PERCENT
  const stepSize = Math.max(1, Math.ceil(Math.max(0, ...series.flatMap(({ values }) => values)) / INTERVALS))
  return { max: stepSize * INTERVALS, stepSize }
}

/** Bars share theirs with no others: it has round numbers, and ends behind the longest. */
export function barAxis({ categories, series, isStacked }: Bars) {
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

const LONGEST_NAME = 40

/** In a drawing; the table beside it has the whole name. */
export const drawnName = (name: string) => (name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME - 1)}…` : name)

const wrapped = (name: string, wrap: number): string[] =>
  name.length > wrap ? [name.slice(0, wrap), ...wrapped(name.slice(wrap), wrap)] : [name]

/** The name beside a bar. */
export const nameLines = (name: string, wrap = Infinity): string[] => wrapped(drawnName(name), wrap)

/** What a chart says, as rows of a table: the head first. */
export function tableOf(chart: Chart): string[][] {
  if (hasSlices(chart)) {
    const { slices, decimals } = chart
    const rows = slices.map(({ name, value }) => [name, String(value), shareOf(value, slices, decimals)])
    return [['名称', '数值', '占比'], ...rows]
  }
  const { categories, series } = chart
  const cells = (index: number) => series.map((each) => valueText(each, index))
  const rows = categories.map((category, index) => [category, ...cells(index)])
  // What only fills the drawing up has neither name nor values.
  const isMeant = (_: unknown, index: number) =>
    categories[index] !== '' || series.some(({ values }) => index in values)
  return [['', ...series.map(({ name }) => name)], ...rows.filter(isMeant)]
}
