/*
 * Supplies the schedule report with the figures of its dashboard and the columns of its table. The
 * figures come from the totals, the columns read the fields of each row.
 */
import type { DashboardFigure } from '@/components/dashboard'
import { type TableColumn, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { ScheduleStatistics, ScheduleTotals } from '@/services/reports/schedules'

/**
 * Before the totals are loaded, the values are undefined, but the captions are there.
 */
export const createScheduleSummaryFigures = (totals?: ScheduleTotals): DashboardFigure[] => [
  { caption: '预警楼栋数', value: totals?.AllCCount, isWarning: true },
  { caption: '节点数', value: totals?.AllACount },
  { caption: '按时完成率', value: totals?.AllPercentage, unit: '%' },
]

/** The table's columns to the right of the name. */
export const scheduleReportColumns: TableColumn<ScheduleStatistics>[] = [
  { title: '预警楼栋数', key: 'CCount', orderBy: '' },
  { title: '总节点数', key: 'ACount', orderBy: '' },
  { title: '按时完成节点数', key: 'BCount', orderBy: '', width: 5 },
  { title: '按时完成率', key: 'Percentage1', ...PERCENTAGE_COLUMN },
]
