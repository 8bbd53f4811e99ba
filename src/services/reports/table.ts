import { listAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import {
  sortReportRowsBestFirst,
  type PercentageFields,
  type ReportPeriod,
  loadReportRowsWithSummary,
} from './statistics'

/**
 * Returns a function that creates the request for a table of a report. The request returns the report's summary and the
 * table's rows with their rates, the best first.
 */
export const createReportTableRequestFactory =
  <Counts, Rated extends PercentageFields<1>, Summary>(
    getSummary: (span: ReportPeriod) => Promise<Summary>,
    withRates: <Row extends Counts>(row: Row) => Row & Rated,
  ) =>
  <Span extends ReportPeriod, Row>(key: EndpointKey) => {
    const ask = listAction<Span, Row & Counts>(key)
    return (span: Span) =>
      loadReportRowsWithSummary(
        getSummary(span),
        ask(span).then((rows) => sortReportRowsBestFirst(rows.map((row) => withRates(row)))),
      )
  }
