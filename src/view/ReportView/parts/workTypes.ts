import { type UnitArrivals, createTreeByParent } from '@/services/reportViews'
import { workerArrivalTotals, workerArrivalValues } from './arrivals'
import type { FigureLine } from './choice'

const kinship = {
  id: 'SubordinateUnitsID',
  title: 'ShortName',
  parent: 'WorkTypeID',
  parentTitle: 'WorkTypeName',
  // Joins the units without a work type: they share one plan, which each of their rows repeats.
  oneNodeForOrphans: true,
} as const

/**
 * Converts the rows to one line for each work type, with its units below. The planned number is that of the whole work
 * type. Units without a name are counted, but get no line.
 */
export function workerArrivalsByWorkType(rows: UnitArrivals[]): {
  totals: number[]
  lines: FigureLine<UnitArrivals>[]
} {
  const types = createTreeByParent<UnitArrivals>(rows, kinship, ['TrueCount'], 'desc')
    .map(({ title, obj, children }) => {
      const { ObjIndex, PlansCount } = children[0]!.obj
      return { title, parts: children, row: { ...obj, ObjIndex, PlansCount } }
    })
    .sort((one, other) => (one.row.ObjIndex || 0) - (other.row.ObjIndex || 0))
  const [planned, arrived] = workerArrivalTotals(types.map(({ row }) => row)) as [number, number]
  return {
    totals: [planned, arrived, arrived - planned],
    lines: types.map(({ title, row, parts }) => ({
      title,
      row,
      values: workerArrivalValues(row),
      parts: parts
        .filter(({ obj }) => obj.ShortName)
        .map(({ obj }) => ({ title: obj.ShortName!, row: obj, values: [null, obj.TrueCount || 0, null] })),
    })),
  }
}
