import type { DashboardFigure } from '@/components/dashboard'
import { type TableColumn, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { AcceptanceStatistics, AcceptanceSummary } from '@/services/reports/acceptances'
import { readSummaryNumber } from '@/services/reports/statistics'

export const createAcceptanceSummaryFigures = (summary?: AcceptanceSummary): DashboardFigure[] => [
  { caption: '验收记录', value: readSummaryNumber(summary, 'TotalCount') },
  { caption: '及时验收率', value: readSummaryNumber(summary, 'OnTimeRate'), unit: '%' },
  { caption: '逾期记录', value: readSummaryNumber(summary, 'OverdueCount'), isWarning: true },
]

/** The table's columns to the right of the name. */
export const acceptanceReportColumns: TableColumn<AcceptanceStatistics>[] = [
  { title: '验收记录', key: 'TotalCount', orderBy: '' },
  { title: '及时验收率', key: 'Percentage1', ...PERCENTAGE_COLUMN },
  { title: '逾期记录', key: 'OverdueCount', orderBy: '' },
  { title: '一次通过率', key: 'Percentage2', ...PERCENTAGE_COLUMN },
]
