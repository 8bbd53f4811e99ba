import { total } from '@/utils/numbers'

/** What the phone and the sample server both go by: nothing here may need either of them. */

/** What every report asks for: both days whole. */
export interface ReportSpan {
  StartTime: string
  EndTime: string
}

/** The tables that stand below a region's and a project's report name it; the group's name neither. */
export type RegionSpan = ReportSpan & { RegionOrgID: string | null }
export type ProjectSpan = ReportSpan & { ProjectID: string | null }

export interface Region {
  RegionOrgID: string
  RegionOrgName: string
}
export interface Place {
  ProID: string
  ProName: string
}

/** `Percentage1`, `Percentage2` … in whole percent. */
export type Rates<Number extends number> = Record<`Percentage${Number}`, number>

/**
 * A part of the whole in whole percent; 0 of nothing. In this order of operations 113 of 200 come to 56, which
 * problems, acceptances and deliveries have always shown.
 */
export const share = (part: number, whole: number) => (part && Number(whole) ? Math.round((part / whole) * 100) : 0)

/** The same from the true quotient, by which all other rates go: 113 of 200 come to 57. */
export const trueShare = (part: number, whole: number) => (part && Number(whole) ? Math.round((part * 100) / whole) : 0)

/** What wasn't overdue; a server may leave out what it has none of. */
export const onTimeRate = (count: number, overdue = 0) => share(count - overdue, count)

/** Rows that lack the number come last. */
export const highestFirst =
  <Key extends string>(key: Key) =>
  (one: Record<Key, number>, other: Record<Key, number>) =>
    (other[key] || 0) - (one[key] || 0)

export const bestFirst = <Row extends Rates<1>>(rows: Row[]) => rows.sort(highestFirst('Percentage1'))

export const sumOf = <Key extends string>(rows: readonly Record<Key, number>[], key: Key) =>
  total(...rows.map((row) => row[key]))

/** A figure over a table: unknown until the summary has come, in which a server may leave out what it has none of. */
export const figureIn = <Key extends string>(summary: Partial<Record<Key, number>> | undefined, key: Key) =>
  summary && (summary[key] ?? 0)

/** The figures over a table and its rows, which belong together. */
export async function withSummary<Summary, Row>(asked: Promise<Summary>, coming: Promise<Row[]>) {
  const [summary, rows] = await Promise.all([asked, coming])
  return { summary, rows }
}
