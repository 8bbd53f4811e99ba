import { listAction } from '@/app/request/actions'
import {
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
  sumOfField,
  roundedPercent,
} from './statistics'

interface Counts {
  /** Number of buildings that are behind their plan. */
  CCount: number
  /** Number of completed and overdue nodes. `BCount` of them were completed on time. */
  ACount: number
  BCount: number
}

export type ScheduleStatistics = Counts & { Percentage1: number }

/** Adds the on-time rate to each row, and sums up all rows. */
export function createScheduleReport<Row extends Counts>(rows: readonly Row[]) {
  const [AllACount, AllBCount, AllCCount] = [
    sumOfField(rows, 'ACount'),
    sumOfField(rows, 'BCount'),
    sumOfField(rows, 'CCount'),
  ]
  return {
    summary: { AllACount, AllBCount, AllCCount, AllPercentage: roundedPercent(AllBCount, AllACount) },
    rows: rows.map((row) => ({ ...row, Percentage1: roundedPercent(row.BCount, row.ACount) })),
  }
}

export type ScheduleTotals = ReturnType<typeof createScheduleReport>['summary']

const statistics = <Span extends ReportPeriod, Row>() => {
  const ask = listAction<Span, Row & Counts>('GetScheduleCountList')
  return async (span: Span) => createScheduleReport(await ask(span))
}

export const getScheduleReportByRegion = statistics<ReportPeriod, ReportedRegion>()
export const getScheduleReportByProject = statistics<RegionReportFilter, { ProjectID: string; ProjectName: string }>()
