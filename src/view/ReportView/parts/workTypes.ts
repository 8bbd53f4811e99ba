import { type UnitArrivals, unfoldedTree } from '@/services/reportViews'
import { arrivalTotals, arrivalValues } from './arrivals'
import type { FigureLine } from './choice'

const kinship = {
  id: 'SubordinateUnitsID',
  title: 'ShortName',
  parent: 'WorkTypeID',
  parentTitle: 'WorkTypeName',
  // Units without a work type have one plan, too, which each row repeats.
  together: true,
} as const

/** People are planned for a work type as a whole; its units tell who of them came. Those without a name aren't listed. */
export function readWorkTypes(rows: UnitArrivals[]): { totals: number[]; lines: FigureLine<UnitArrivals>[] } {
  const types = unfoldedTree<UnitArrivals>(rows, kinship, ['TrueCount'], 'desc')
    .map(({ title, obj, children }) => {
      const { ObjIndex, PlansCount } = children[0]!.obj
      return { title, parts: children, row: { ...obj, ObjIndex, PlansCount } }
    })
    .sort((one, other) => (one.row.ObjIndex || 0) - (other.row.ObjIndex || 0))
  const [planned, arrived] = arrivalTotals(types.map(({ row }) => row)) as [number, number]
  return {
    totals: [planned, arrived, arrived - planned],
    lines: types.map(({ title, row, parts }) => ({
      title,
      row,
      values: arrivalValues(row),
      parts: parts
        .filter(({ obj }) => obj.ShortName)
        .map(({ obj }) => ({ title: obj.ShortName!, row: obj, values: [null, obj.TrueCount || 0, null] })),
    })),
  }
}
