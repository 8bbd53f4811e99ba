import { action, listOf } from '@/app/request/actions'
import {
  bestFirst,
  highestFirst,
  type Place,
  type ProjectSpan,
  type Rates,
  type Region,
  type RegionSpan,
  type ReportSpan,
  share,
  withSummary,
} from './statistics'
import { tablesOf } from './table'

export interface MaterialSummary {
  MaterialAcceptanceCount: number
  OnTimeRate: number
  OverdueCount: number
}

type Count = 'TotalCount' | 'NotOverdueCount' | 'OverdueCount' | 'AcceptancePassCount'
/** Counts of all deliveries, and with `ProvidedBy` of those that the owner supplies. */
type Counts = Record<Count | `ProvidedBy${Count}`, number>

export type MaterialStatistics = Counts & Rates<1 | 2 | 3 | 4>

export const withRates = <Row extends Counts>(row: Row): Row & MaterialStatistics => ({
  ...row,
  Percentage1: share(row.NotOverdueCount, row.TotalCount),
  Percentage2: share(row.AcceptancePassCount, row.TotalCount),
  Percentage3: share(row.ProvidedByNotOverdueCount, row.ProvidedByTotalCount),
  Percentage4: share(row.ProvidedByAcceptancePassCount, row.ProvidedByTotalCount),
})

const getSummary = action<ReportSpan, MaterialSummary>('GetMaterialAcceptanceReportStatistics')

const table = tablesOf<Counts, MaterialStatistics, MaterialSummary>(getSummary, withRates)

export const getRegionMaterials = table<ReportSpan, Region>('GetRegionMaterialAcceptanceStatistics')
export const getProjectMaterials = table<RegionSpan, Place>('GetRegionMaterialAcceptanceStatistics')

/** `Type` 1: figures by users of the supervisor. 2: by users of the owner. 3: by material type. */
type TypedSpan = ProjectSpan & { Type: number }

export interface MaterialAcceptor {
  AcceptorID: string
  Acceptor: string
  TotalCount: number
  /** The average time until the user accepts a delivery, in hours. */
  Hour: number
}

const askAcceptors = listOf<TypedSpan, MaterialAcceptor>('MaterialAcceptanceGetAcceptorInfo')

/** The users who accept deliveries, the slowest first. */
export const getMaterialAcceptors = (span: TypedSpan) =>
  withSummary(
    getSummary(span),
    askAcceptors(span).then((rows) => rows.sort(highestFirst('Hour'))),
  )

export interface MaterialClass extends Rates<1> {
  MaterialTypeID: string
  MaterialTypeName: string
  TotalCount: number
  AcceptancePassCount: number
}

const askClasses = listOf<TypedSpan, Omit<MaterialClass, 'Percentage1'>>('MaterialAcceptanceGetMaterialTypeInfo')

export const getMaterialClasses = (span: TypedSpan) =>
  withSummary(
    getSummary(span),
    askClasses(span).then((rows) =>
      bestFirst(rows.map((row) => ({ ...row, Percentage1: share(row.AcceptancePassCount, row.TotalCount) }))),
    ),
  )
