import { listOf } from '@/app/request/actions'
import { type Region, type RegionSpan, type ReportSpan, sumOf, trueShare } from './statistics'

interface Counts {
  /** Number of buildings that are behind their plan. */
  CCount: number
  /** Number of nodes in the schedules. `BCount` of them were completed in time. */
  ACount: number
  BCount: number
}

export type ScheduleStatistics = Counts & { Percentage1: number }

/** Adds the on-time rate to each row, and sums up all rows. */
export function withTotals<Row extends Counts>(rows: readonly Row[]) {
  const [AllACount, AllBCount, AllCCount] = [sumOf(rows, 'ACount'), sumOf(rows, 'BCount'), sumOf(rows, 'CCount')]
  return {
    summary: { AllACount, AllBCount, AllCCount, AllPercentage: trueShare(AllBCount, AllACount) },
    rows: rows.map((row) => ({ ...row, Percentage1: trueShare(row.BCount, row.ACount) })),
  }
}

export type ScheduleTotals = ReturnType<typeof withTotals>['summary']

const statistics = <Span extends ReportSpan, Row>() => {
  const ask = listOf<Span, Row & Counts>('GetScheduleCountList')
  return async (span: Span) => withTotals(await ask(span))
}

export const getRegionSchedules = statistics<ReportSpan, Region>()
export const getProjectSchedules = statistics<RegionSpan, { ProjectID: string; ProjectName: string }>()
