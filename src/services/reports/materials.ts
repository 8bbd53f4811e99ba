/*
 * Requests reports on material deliveries by region, project, deciding user or material type. The
 * first two come from `table`, with four rates added to each row. The other two join the same
 * summary with rows that they sort themselves, because their rows have other counts.
 */
import { serverAction, listAction } from '@/app/request/actions'
import {
  sortReportRowsBestFirst,
  createHighestFirstComparer,
  type ReportedPlace,
  type ProjectReportFilter,
  type PercentageFields,
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
  legacyRoundedPercent,
  loadReportRowsWithSummary,
} from './statistics'
import { createReportTableRequestFactory } from './table'

export interface MaterialSummary {
  MaterialAcceptanceCount: number
  OnTimeRate: number
  OverdueCount: number
}

/**
 * Each name exists twice in `Counts`, such as `TotalCount` and `ProvidedByTotalCount`. A name
 * added here therefore needs both fields in the rows of the server.
 */
type Count = 'TotalCount' | 'NotOverdueCount' | 'OverdueCount' | 'AcceptancePassCount'
/** Counts of all deliveries, and with `ProvidedBy` of those that the owner supplies. */
type Counts = Record<Count | `ProvidedBy${Count}`, number>

export type MaterialStatistics = Counts & PercentageFields<1 | 2 | 3 | 4>

/**
 * Rates 1 and 2 are the shares of all deliveries that were on time and that passed; 3 and 4 are
 * the same for supplied ones, which have their own total. The part is passed directly, unlike with
 * `onTimeRate`, which takes the overdue count. With 3 of 4 deliveries not overdue, the first rate
 * is 75.
 */
export const rowWithMaterialRates = <Row extends Counts>(row: Row): Row & MaterialStatistics => ({
  ...row,
  Percentage1: legacyRoundedPercent(row.NotOverdueCount, row.TotalCount),
  Percentage2: legacyRoundedPercent(row.AcceptancePassCount, row.TotalCount),
  Percentage3: legacyRoundedPercent(row.ProvidedByNotOverdueCount, row.ProvidedByTotalCount),
  Percentage4: legacyRoundedPercent(row.ProvidedByAcceptancePassCount, row.ProvidedByTotalCount),
})

const getSummary = serverAction<ReportPeriod, MaterialSummary>('GetMaterialAcceptanceReportStatistics')

const table = createReportTableRequestFactory<Counts, MaterialStatistics, MaterialSummary>(
  getSummary,
  rowWithMaterialRates,
)

export const getMaterialReportByRegion = table<ReportPeriod, ReportedRegion>('GetRegionMaterialAcceptanceStatistics')
/**
 * The endpoint is that of the report by region, called with the filter of a region.
 */
export const getMaterialReportByProject = table<RegionReportFilter, ReportedPlace>(
  'GetRegionMaterialAcceptanceStatistics',
)

/** `Type` 1: figures by users of the supervisor. 2: by users of the owner. 3: by material type. */
type TypedSpan = ProjectReportFilter & { Type: number }

export interface MaterialAcceptor {
  AcceptorID: string
  Acceptor: string
  TotalCount: number
  /** The average time until the user decides on a delivery, in hours. */
  Hour: number
}

/**
 * The caller must set `Type`, here 1 or 2, as the functions below pass it on unchanged. It also
 * goes along with the request for the summary.
 */
const askAcceptors = listAction<TypedSpan, MaterialAcceptor>('MaterialAcceptanceGetAcceptorInfo')

/** Requests the users who decide on deliveries, the slowest first. */
export const getMaterialReportByAcceptor = (span: TypedSpan) =>
  loadReportRowsWithSummary(
    getSummary(span),
    askAcceptors(span).then((rows) => rows.sort(createHighestFirstComparer('Hour'))),
  )

/**
 * A material type with its deliveries. `Percentage1` is the share that passed, not the share on
 * time as in `MaterialStatistics`.
 */
export interface MaterialClass extends PercentageFields<1> {
  MaterialTypeID: string
  MaterialTypeName: string
  TotalCount: number
  AcceptancePassCount: number
}

/**
 * Leaves out `Percentage1`, which the server doesn't send and `getMaterialReportByType` adds.
 */
const askClasses = listAction<TypedSpan, Omit<MaterialClass, 'Percentage1'>>('MaterialAcceptanceGetMaterialTypeInfo')

/**
 * Expects a `Type` of 3. The rate is added to copies of the rows before they are sorted, so the
 * sort receives complete rows.
 */
export const getMaterialReportByType = (span: TypedSpan) =>
  loadReportRowsWithSummary(
    getSummary(span),
    askClasses(span).then((rows) =>
      sortReportRowsBestFirst(
        rows.map((row) => ({ ...row, Percentage1: legacyRoundedPercent(row.AcceptancePassCount, row.TotalCount) })),
      ),
    ),
  )
