import type { Figure } from '@/components/dashboard'
import { type Column, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { MaterialStatistics, MaterialSummary } from '@/services/reports/materials'
import { figureOfSummary } from '@/services/reports/statistics'

export const createSummaryFigures = (summary?: MaterialSummary): Figure[] => [
  { caption: '验收批次', value: figureOfSummary(summary, 'MaterialAcceptanceCount') },
  { caption: '及时验收率', value: figureOfSummary(summary, 'OnTimeRate'), unit: '%' },
  { caption: '逾期批次', value: figureOfSummary(summary, 'OverdueCount'), isWarning: true },
]

/** The table's columns to the right of the name. */
export const figureColumns: Column<MaterialStatistics>[] = [
  { title: '验收批次', dec: '（全部）', key: 'TotalCount', orderBy: '' },
  { title: '及时验收率', dec: '（全部）', key: 'Percentage1', ...PERCENTAGE_COLUMN },
  { title: '逾期批次', dec: '（全部）', key: 'OverdueCount', orderBy: '' },
  { title: '验收合格率', dec: '（全部）', key: 'Percentage2', ...PERCENTAGE_COLUMN },
  { title: '验收批次', dec: '（甲供）', key: 'ProvidedByTotalCount', orderBy: '' },
  { title: '及时验收率', dec: '（甲供）', key: 'Percentage3', ...PERCENTAGE_COLUMN },
  { title: '逾期批次', dec: '（甲供）', key: 'ProvidedByOverdueCount', orderBy: '' },
  { title: '验收合格率', dec: '（甲供）', key: 'Percentage4', ...PERCENTAGE_COLUMN },
]
