import type { Figure } from '@/components/dashboard'
import { type Column, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { AcceptanceStatistics, AcceptanceSummary } from '@/services/reports/acceptances'
import { figureOfSummary } from '@/services/reports/statistics'

export const createSummaryFigures = (summary?: AcceptanceSummary): Figure[] => [
  { caption: '验收记录', value: figureOfSummary(summary, 'TotalCount') },
  { caption: '及时验收率', value: figureOfSummary(summary, 'OnTimeRate'), unit: '%' },
  { caption: '逾期记录', value: figureOfSummary(summary, 'OverdueCount'), isWarning: true },
]

/** The table's columns to the right of the name. */
export const figureColumns: Column<AcceptanceStatistics>[] = [
  { title: '验收记录', key: 'TotalCount', orderBy: '' },
  { title: '及时验收率', key: 'Percentage1', ...PERCENTAGE_COLUMN },
  { title: '逾期记录', key: 'OverdueCount', orderBy: '' },
  { title: '一次通过率', key: 'Percentage2', ...PERCENTAGE_COLUMN },
]
