import { type TableColumn, PERCENTAGE_COLUMN } from '@/components/Table/columns'
import type { PilingStatistics } from '@/services/reports/piles'

/** The columns to the right of the name, in the tables of projects and of pile types. */
export const pilingReportColumns: TableColumn<PilingStatistics>[] = [
  { title: '本期验收数', key: 'Sum', orderBy: '' },
  { title: '及时申报率', key: 'AcountPercent', ...PERCENTAGE_COLUMN },
  { title: '逾期申报', key: 'Bcount', orderBy: '' },
  { title: '图纸总桩数', key: 'ImgSum', orderBy: '' },
  { title: '累计验收数', key: 'SumCountAll', orderBy: '' },
  { title: '完成进度', key: 'AllPercent', ...PERCENTAGE_COLUMN },
]

/** The figures above the tables of regions and of projects. */
export const createPilingSummaryFigures = (accepted?: number, inTime?: number, late?: number) => [
  { caption: '验收数', value: accepted },
  { caption: '及时申报率', value: inTime, unit: '%' },
  { caption: '逾期申报', value: late, isWarning: true },
]
