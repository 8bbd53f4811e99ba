import type { DashboardFigure } from '@/components/dashboard'
import { type TableColumn, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { CheckProblemStatistics, CheckProblemSummary } from '@/services/reports/checkProblems'
import { readSummaryNumber } from '@/services/reports/statistics'

export const createCheckProblemSummaryFigures = (summary?: CheckProblemSummary): DashboardFigure[] => [
  { caption: '检查问题数', value: readSummaryNumber(summary, 'CheckProblemCount') },
  { caption: '按时整改率', value: readSummaryNumber(summary, 'OnTimeRate'), unit: '%' },
  { caption: '逾期问题数', value: readSummaryNumber(summary, 'OverdueCount'), isWarning: true },
]

/** The table's columns to the right of the name. */
export const checkProblemReportColumns: TableColumn<CheckProblemStatistics>[] = [
  { title: '检查问题', dec: '（全部）', key: 'CheckProblemCount', orderBy: '' },
  { title: '逾期问题', dec: '（全部）', key: 'OverdueCount', orderBy: '' },
  { title: '按时整改率', dec: '（全部）', key: 'Percentage1', ...PERCENTAGE_COLUMN },
  { title: '检查问题', dec: '（集团巡检）', key: 'GroupInspectionCount', orderBy: '' },
  { title: '逾期问题', dec: '（集团巡检）', key: 'GroupInspectionOverdueCount', orderBy: '' },
  { title: '按时整改率', dec: '（集团巡检）', key: 'Percentage2', ...PERCENTAGE_COLUMN },
  { title: '检查问题', dec: '（区域巡检）', key: 'RegionInspectionCount', orderBy: '' },
  { title: '逾期问题', dec: '（区域巡检）', key: 'RegionInspectionOverdueCount', orderBy: '' },
  { title: '按时整改率', dec: '（区域巡检）', key: 'Percentage3', ...PERCENTAGE_COLUMN },
  { title: '检查问题', dec: '（日常检查）', key: 'DailyCheckProblemCount', orderBy: '' },
  { title: '逾期问题', dec: '（日常检查）', key: 'DailyCheckProblemOverdueCount', orderBy: '' },
  { title: '按时整改率', dec: '（日常检查）', key: 'Percentage4', ...PERCENTAGE_COLUMN },
]
