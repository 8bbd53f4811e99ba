import { listOf } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { bestFirst, type Rates, type ReportSpan, withSummary } from './statistics'

/**
 * Returns a function that creates the request for a table of a report. The request returns the report's summary and the
 * table's rows with their rates, the best first.
 */
export const tablesOf =
  <Counts, Rated extends Rates<1>, Summary>(
    getSummary: (span: ReportSpan) => Promise<Summary>,
    withRates: <Row extends Counts>(row: Row) => Row & Rated,
  ) =>
  <Span extends ReportSpan, Row>(key: EndpointKey) => {
    const ask = listOf<Span, Row & Counts>(key)
    return (span: Span) =>
      withSummary(
        getSummary(span),
        ask(span).then((rows) => bestFirst(rows.map((row) => withRates(row)))),
      )
  }
