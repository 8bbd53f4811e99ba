/*
 * Supplies the material report with the figures of its dashboard and the columns of its table. The
 * figures are rebuilt from a summary on each call, while the columns are constant: four for all
 * batches, then the same four for the "甲供" ones. Since the titles repeat, `dec` tells the two
 * groups apart.
 */
import type { DashboardFigure } from '@/components/dashboard'
import { type TableColumn, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { MaterialStatistics, MaterialSummary } from '@/services/reports/materials'
import { readSummaryNumber } from '@/services/reports/statistics'

/**
 * The summary may be missing. The captions are returned even then, so the dashboard keeps its
 * three places.
 */
export const createMaterialSummaryFigures = (summary?: MaterialSummary): DashboardFigure[] => [
  { caption: '验收批次', value: readSummaryNumber(summary, 'MaterialAcceptanceCount') },
  { caption: '及时验收率', value: readSummaryNumber(summary, 'OnTimeRate'), unit: '%' },
  { caption: '逾期批次', value: readSummaryNumber(summary, 'OverdueCount'), isWarning: true },
]

/** The table's columns to the right of the name. */
export const materialReportColumns: TableColumn<MaterialStatistics>[] = [
  { title: '验收批次', dec: '（全部）', key: 'TotalCount', orderBy: '' },
  { title: '及时验收率', dec: '（全部）', key: 'Percentage1', ...PERCENTAGE_COLUMN },
  { title: '逾期批次', dec: '（全部）', key: 'OverdueCount', orderBy: '' },
  { title: '验收合格率', dec: '（全部）', key: 'Percentage2', ...PERCENTAGE_COLUMN },
  { title: '验收批次', dec: '（甲供）', key: 'ProvidedByTotalCount', orderBy: '' },
  { title: '及时验收率', dec: '（甲供）', key: 'Percentage3', ...PERCENTAGE_COLUMN },
  { title: '逾期批次', dec: '（甲供）', key: 'ProvidedByOverdueCount', orderBy: '' },
  { title: '验收合格率', dec: '（甲供）', key: 'Percentage4', ...PERCENTAGE_COLUMN },
]
