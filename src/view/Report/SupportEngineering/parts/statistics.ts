import type { Figure } from '@/components/dashboard'
import type { PitTotals } from '@/services/reports/foundationPits'

export const createSummaryFigures = (totals?: PitTotals): Figure[] => [
  { caption: '正常工程数', value: totals?.AllCCount },
  { caption: '预警工程数量', value: totals?.AllBCount, isWarning: true },
  { caption: '历史预警数', value: totals?.AllFCount, isPastWarning: true },
]
