/*
 * Converts the totals of the foundation pits to three dashboard figures, whose values are
 * undefined while there are no totals.
 */
import type { DashboardFigure } from '@/components/dashboard'
import type { PitTotals } from '@/services/reports/foundationPits'

export const createFoundationPitSummaryFigures = (totals?: PitTotals): DashboardFigure[] => [
  { caption: '正常工程数', value: totals?.AllCCount },
  { caption: '预警工程数量', value: totals?.AllBCount, isWarning: true },
  { caption: '历史预警数', value: totals?.AllFCount, isPastWarning: true },
]
