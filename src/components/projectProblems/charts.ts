import { type Chart, type Crossed, slicesFrom } from '@/components/dashboard'
import type { ContractorRow, ItemRow, MonthSeries } from '@/services/projectProblems'
import { BLUE, ORANGE, SERIES } from '@/style/colors'
import { total } from '@/utils/numbers'
import { beginningOf } from '@/utils/texts'

const RADII = [40, 70] as const

export const statuses = [
  { text: '待整改', color: SERIES.SALMON },
  { text: '待销项', color: SERIES.CORNFLOWER },
  { text: '已销项', color: SERIES.MINT },
]
export const contractorLegend = [
  { text: '问题数', color: BLUE },
  { text: '按时整改率', color: SERIES.YELLOW },
]
export const trendLegend = [
  { text: '新增问题', color: BLUE },
  { text: '整改问题', color: SERIES.YELLOW },
]

/** In whole percent, cut; what fractions lose on the way doesn't count. */
export const cutPercent = (part: number, whole = 1) =>
  whole ? Math.trunc(Number(((part / whole) * 100).toFixed(6))) : 0

export const statusRing = (name: string, counts: readonly number[] = []): Chart => ({
  kind: 'doughnut',
  radii: RADII,
  centre: [name],
  slices: counts.map((value, place) => ({ name: statuses[place]!.text, value, color: statuses[place]!.color })),
})

const ITEMS = 11

export const itemRing = (name: string, rows: readonly ItemRow[] | null, colors: readonly string[]): Chart => ({
  kind: 'doughnut',
  radii: RADII,
  centre: [name],
  labels: 'beside',
  decimals: 2,
  slices: slicesFrom(
    (rows ?? []).map((row) => ({ name: row.CheckItemName ?? '', value: total(row.Count) })),
    colors,
    ITEMS,
  ),
})

const LONGEST = 5
const FEWEST = 5

function nameOf({ ShortName, ContractorsName }: ContractorRow): string {
  const name = ShortName || ContractorsName || ''
  return name.length > LONGEST ? `${beginningOf(name, LONGEST)}...` : name
}

/** A few contractors stand at the left, with room for others. */
export function contractorChart(rows: readonly ContractorRow[] | null): Crossed {
  const names = (rows ?? []).map(nameOf)
  return {
    kind: 'columns',
    lean: 40,
    hasPointer: true,
    categories: [...names, ...Array<string>(Math.max(0, FEWEST - names.length)).fill('')],
    series: [
      { name: '问题数', values: (rows ?? []).map(({ ACount }) => total(ACount)), color: BLUE },
      {
        name: '百分比',
        values: (rows ?? []).map(({ CCount, BCount }) => cutPercent(total(CCount), total(BCount))),
        decimals: 2,
        unit: '%',
        color: SERIES.YELLOW,
        textColor: ORANGE,
        isLine: true,
      },
    ],
  }
}

export const trendChart = ({ newList, reactList, mouthList }: MonthSeries): Crossed => ({
  kind: 'columns',
  hasPointer: true,
  categories: mouthList.map(String),
  series: [
    { name: '新增问题', values: newList, color: BLUE, isLine: true },
    { name: '整改问题', values: reactList, color: SERIES.YELLOW, textColor: ORANGE, isLine: true },
  ],
})
