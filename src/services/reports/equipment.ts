import { post, type RequestFields } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { sumCounts } from '@/utils/numbers'
import { sumOfField, roundedPercent } from './statistics'

interface MachineKind {
  ParameterExtName: string
  ParameterExtID: string
}

interface Counts {
  /** Number of machines. `ERCount` of them have a warning. */
  EMCount: number
  ERCount: number
  /** Number of overdue problems that aren't rectified. `OnTimeCount`: not late. `ProblemCount`: all problems. */
  ExpectCount: number
  OnTimeCount: number
  ProblemCount: number
}

/** A row of the report. Further fields count the warnings for each kind of machine. */
type Row<Place> = Place & Counts & Record<string, string | number>

/** The field in which a row counts the warnings for a kind of machine. */
const fieldOf = ({ ParameterExtID }: MachineKind) => ParameterExtID.replaceAll('-', '_')

export function createEquipmentReport<Row extends Counts>(list: readonly Row[], kinds: readonly MachineKind[]) {
  const warnings = ['ERCount', 'ExpectCount', ...kinds.map(fieldOf)]
  function warningsOf(row: Row) {
    // Compares in lower case: ids arrive in lower case, but field names as the server writes them.
    const counts = new Map(Object.entries(row).map(([field, count]) => [field.toLowerCase(), count as number]))
    return Object.fromEntries(warnings.map((field) => [field, sumCounts(counts.get(field.toLowerCase()))]))
  }
  return {
    kinds: kinds.map((kind) => ({ title: `${kind.ParameterExtName}预警数`, key: fieldOf(kind) })),
    rows: list.map((row) => ({
      ...row,
      ...warningsOf(row),
      onTimeRate: `${roundedPercent(row.OnTimeCount, row.ProblemCount)}%`,
    })),
    summary: {
      deviceCount: sumOfField(list, 'EMCount'),
      deviceWarningCount: sumOfField(list, 'ERCount'),
      OnTimeRate: roundedPercent(sumOfField(list, 'OnTimeCount'), sumOfField(list, 'ProblemCount')),
    },
  }
}

export type EquipmentReport<Place> = ReturnType<typeof createEquipmentReport<Row<Place>>>

async function report<Place>(key: EndpointKey, fields?: RequestFields): Promise<EquipmentReport<Place>> {
  const { PostContent, Callback } = await post<Row<Place>[] | null>(key, fields)
  return createEquipmentReport(PostContent ?? [], (Callback as MachineKind[] | null) ?? [])
}

export const getEquipmentReportByGroup = () =>
  report<{ RegionOrgID: string; RegionOrgName: string }>('getEquipmentReportByGroup')
export const getEquipmentReportByArea = (RegionOrgID: string) =>
  report<{ ProjectID: string; ProjectName: string }>('getEquipmentReportByArea', { PostContent: { RegionOrgID } })
