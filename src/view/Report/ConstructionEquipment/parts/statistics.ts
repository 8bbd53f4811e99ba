import { h } from 'vue'
import type { DashboardFigure } from '@/components/dashboard'
import type { TableColumn } from '@/components/Table/columns'
import type { EquipmentReport } from '@/services/reports/equipment'

type Report = Pick<EquipmentReport<object>, 'summary' | 'kinds'>

export const createEquipmentSummaryFigures = (report?: Report): DashboardFigure[] => [
  { caption: '设备数量', value: report?.summary.deviceCount },
  { caption: '预警数量', value: report?.summary.deviceWarningCount, isWarning: true },
  { caption: '按时整改率', value: report?.summary.OnTimeRate, unit: '%' },
]

const alarm = (count: unknown) =>
  Number(count) > 0 ? h('span', { style: { color: 'red' } }, String(count)) : String(count ?? '')
const warnings = { custom: true, orderBy: '', handle: alarm } as const

/** The table's columns to the right of the name. The last ones are for the kinds of machines. */
export const createEquipmentReportColumns = (report?: Report): TableColumn<Record<string, string | number>>[] => [
  { title: '设备数量', key: 'EMCount', orderBy: '' },
  { title: '预警数量', key: 'ERCount', ...warnings },
  { title: '逾期未整改数', key: 'ExpectCount', ...warnings },
  { title: '按时整改率', key: 'onTimeRate' },
  ...(report?.kinds ?? []).map((kind) => ({ ...kind, ...warnings })),
]
