import { sumCounts } from '@/utils/numbers'

// Phone and sample server share this file: import nothing here that runs only on one of them.

/** The period of a report, from the start of the first day to the end of the last one. */
export interface ReportPeriod {
  StartTime: string
  EndTime: string
}

/** Filters for the tables in the report of a region and of a project. */
export type RegionReportFilter = ReportPeriod & { RegionOrgID: string | null }
export type ProjectReportFilter = ReportPeriod & { ProjectID: string | null }

export interface ReportedRegion {
  RegionOrgID: string
  RegionOrgName: string
}
export interface ReportedPlace {
  ProID: string
  ProName: string
}

/** The fields `Percentage1`, `Percentage2` …, in whole percent. */
export type PercentageFields<Number extends number> = Record<`Percentage${Number}`, number>

/**
 * The part in whole percent of the whole; 0 when the whole is 0. Divides first, which gives 56 for 113 of 200: reports
 * on problems, acceptances and deliveries have always shown that.
 */
export const legacyRoundedPercent = (part: number, whole: number) =>
  part && Number(whole) ? Math.round((part / whole) * 100) : 0

/** The part in whole percent of the whole; 0 when the whole is 0. Rounds exactly: 113 of 200 are 57. */
export const roundedPercent = (part: number, whole: number) =>
  part && Number(whole) ? Math.round((part * 100) / whole) : 0

/** The share of records that aren't overdue, in whole percent. The server may leave out `overdue` when it is 0. */
export const onTimeRate = (count: number, overdue = 0) => legacyRoundedPercent(count - overdue, count)

/** Compares two rows for sorting by a number, the highest first. A missing number counts as 0. */
export const createHighestFirstComparer =
  <Key extends string>(key: Key) =>
  (one: Record<Key, number>, other: Record<Key, number>) =>
    (other[key] || 0) - (one[key] || 0)

export const sortReportRowsBestFirst = <Row extends PercentageFields<1>>(rows: Row[]) =>
  rows.sort(createHighestFirstComparer('Percentage1'))

export const sumOfField = <Key extends string>(rows: readonly Record<Key, number>[], key: Key) =>
  sumCounts(...rows.map((row) => row[key]))

/** A figure from a report's summary: undefined until the summary is loaded, 0 when the server has left it out. */
export const readSummaryNumber = <Key extends string>(summary: Partial<Record<Key, number>> | undefined, key: Key) =>
  summary && (summary[key] ?? 0)

/** Waits for both the summary and the rows of a table, since a page shows them together. */
export async function loadReportRowsWithSummary<Summary, Row>(asked: Promise<Summary>, coming: Promise<Row[]>) {
  const [summary, rows] = await Promise.all([asked, coming])
  return { summary, rows }
}
