import { type Chart, type ColumnChart, createChartSlices } from '@/components/dashboard'
import type { ContractorCountRow, CheckItemCountRow, ProblemMonthSeries } from '@/services/projectProblems'
import { BLUE, ORANGE, SERIES_COLORS } from '@/style/colors'
import { sumCounts } from '@/utils/numbers'
import { firstCharacters } from '@/utils/texts'

const RADII = [40, 70] as const

export const PROBLEM_RING_STATES = [
  { text: '待整改', color: SERIES_COLORS.SALMON },
  { text: '待销项', color: SERIES_COLORS.CORNFLOWER },
  { text: '已销项', color: SERIES_COLORS.MINT },
]
export const problemsByContractorLegend = [
  { text: '问题数', color: BLUE },
  { text: '按时整改率', color: SERIES_COLORS.YELLOW },
]
export const problemTrendLegend = [
  { text: '新增问题', color: BLUE },
  { text: '整改问题', color: SERIES_COLORS.YELLOW },
]

/** Whole percent, rounded down. Removes rounding errors first: 0.57 gives 57, not 56. */
export const roundedDownPercent = (part: number, whole = 1) =>
  whole ? Math.trunc(Number(((part / whole) * 100).toFixed(6))) : 0

export const problemStateRing = (name: string, counts: readonly number[] = []): Chart => ({
  kind: 'doughnut',
  radii: RADII,
  centre: [name],
  slices: counts.map((value, place) => ({
    name: PROBLEM_RING_STATES[place]!.text,
    value,
    color: PROBLEM_RING_STATES[place]!.color,
  })),
})

const ITEMS = 11

export const problemsByCheckItemRing = (
  name: string,
  rows: readonly CheckItemCountRow[] | null,
  colors: readonly string[],
): Chart => ({
  kind: 'doughnut',
  radii: RADII,
  centre: [name],
  labels: 'beside',
  decimals: 2,
  slices: createChartSlices(
    (rows ?? []).map((row) => ({ name: row.CheckItemName ?? '', value: sumCounts(row.Count) })),
    colors,
    ITEMS,
  ),
})

const MAX_NAME_LENGTH = 5
const FEWEST = 5

const nameOf = ({ ShortName, ContractorsName }: ContractorCountRow) => ShortName || ContractorsName || ''
const cutName = (name: string) =>
  name.length > MAX_NAME_LENGTH ? `${firstCharacters(name, MAX_NAME_LENGTH)}...` : name

/** Adds empty categories if there are few contractors, so that their columns stand at the left. */
export function problemsByContractorChart(rows: readonly ContractorCountRow[] | null): ColumnChart {
  const names = (rows ?? []).map(nameOf)
  const categories = [...names, ...Array<string>(Math.max(0, FEWEST - names.length)).fill('')]
  return {
    kind: 'columns',
    nameRotation: 40,
    hasCrossPointer: true,
    categories,
    shortNames: categories.map(cutName),
    series: [
      { name: '问题数', values: (rows ?? []).map(({ ACount }) => sumCounts(ACount)), color: BLUE },
      {
        name: '百分比',
        values: (rows ?? []).map(({ CCount, BCount }) => roundedDownPercent(sumCounts(CCount), sumCounts(BCount))),
        decimals: 2,
        unit: '%',
        color: SERIES_COLORS.YELLOW,
        textColor: ORANGE,
        isLine: true,
      },
    ],
  }
}

export const problemTrendChart = ({ newList, reactList, mouthList }: ProblemMonthSeries): ColumnChart => ({
  kind: 'columns',
  hasCrossPointer: true,
  categories: mouthList.map(String),
  series: [
    { name: '新增问题', values: newList, color: BLUE, isLine: true },
    { name: '整改问题', values: reactList, color: SERIES_COLORS.YELLOW, textColor: ORANGE, isLine: true },
  ],
})
