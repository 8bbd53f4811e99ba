/*
 * Supplies the measurement report with the figures of its dashboard and the columns of its table.
 * Numbers of points go through `conversionHandle` in both places, so the dashboard and the table
 * show them in the same unit, "万".
 */
import type { DashboardFigure } from '@/components/dashboard'
import { type TableColumn, conversionHandle, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { MeasureStatistics, MeasureSummary } from '@/services/reports/measurements'
import { readSummaryNumber } from '@/services/reports/statistics'

/**
 * Without a summary there is nothing to convert, so the second value stays undefined instead of
 * passing a missing count to `conversionHandle`.
 */
export const createMeasureSummaryFigures = (summary?: MeasureSummary): DashboardFigure[] => [
  { caption: '实测记录数', value: readSummaryNumber(summary, 'ActualRecordCount') },
  { caption: '实测点（万）', value: summary && conversionHandle(summary.ActualSpotCount) },
  { caption: '合格率', value: readSummaryNumber(summary, 'PassRate'), unit: '%' },
]

/**
 * Shared by the point columns, which add the group (`dec`) and the field (`key`). `as const` keeps
 * the literal types that the column type may require.
 */
const points = { title: '实测点数（万）', custom: true, orderBy: '', width: 5, handle: conversionHandle } as const
const passRate = { title: '实测合格率', ...PERCENTAGE_COLUMN } as const

/** The table's columns to the right of the name. */
export const measureReportColumns: TableColumn<MeasureStatistics>[] = [
  { ...points, dec: '（全部）', key: 'ActualSpotCount' },
  { ...passRate, dec: '（全部）', key: 'Percentage1' },
  { title: '实测记录', dec: '（全部）', key: 'ActualRecordCount', orderBy: '' },
  { ...points, dec: '（施工）', key: 'BuilderActualSpotCount' },
  { ...passRate, dec: '（施工）', key: 'Percentage2' },
  { ...points, dec: '（监理）', key: 'SupervisorActualSpotCount' },
  { ...passRate, dec: '（监理）', key: 'Percentage3' },
  { ...points, dec: '（甲方）', key: 'PartyAActualSpotCount' },
  { ...passRate, dec: '（甲方）', key: 'Percentage4' },
]
