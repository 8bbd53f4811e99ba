import { serverAction, listAction } from '@/app/request/actions'
import { sumCounts } from '@/utils/numbers'
import {
  type ReportedRegion,
  type RegionReportFilter,
  type ReportPeriod,
  sumOfField,
  roundedPercent,
  loadReportRowsWithSummary,
} from './statistics'

interface Declarations {
  /** Number of piles that were accepted in the period. */
  Sum: number
  /** Percentage of the accepted piles that were declared in time. `Bcount`: number of piles declared late. */
  AcountPercent: number
  Bcount: number
}

export interface PilingStatistics extends Declarations {
  Acount: number
  /** Number of piles on the drawings. `SumCountAll`: the number built. `AllPercent`: the share built, in percent. */
  ImgSum: number
  SumCountAll: number
  AllPercent: number
}

/** Rounds a rate. The server may leave it out when there are no piles. */
const wholePercent = (rate?: number) => Math.round(rate ?? 0)

const rounded = <Row extends Declarations>(row: Row): Row => ({
  ...row,
  Sum: sumCounts(row.Sum),
  Bcount: sumCounts(row.Bcount),
  AcountPercent: wholePercent(row.AcountPercent),
})

/** Rounds the rows and sums them up. In the summary, `AllPercent` is the share of piles declared in time. */
export function createPileReport<Row extends PilingStatistics>(list: readonly Row[]) {
  const rows = list.map((row) => ({ ...rounded(row), AllPercent: wholePercent(row.AllPercent) }))
  const [AllSum, ALLAcount] = [sumOfField(rows, 'Sum'), sumOfField(rows, 'Acount')]
  return {
    rows,
    summary: {
      AllSum,
      ALLAcount,
      AllBcount: sumOfField(rows, 'Bcount'),
      AllImgSum: sumOfField(rows, 'ImgSum'),
      AllSumCountAll: sumOfField(rows, 'SumCountAll'),
      AllPercent: roundedPercent(ALLAcount, AllSum),
    },
  }
}

type Ordered<Span> = Span & { OrderBy: string }
const ordered = <Span>(span: Span): Ordered<Span> => ({ ...span, OrderBy: 'AcountPercent DESC' })

const askSum = serverAction<Ordered<ReportPeriod>, Declarations | null>('PilingApplyGetPilingSumAcount')
export type RegionPiles = ReportedRegion & Declarations

const askRegions = listAction<Ordered<ReportPeriod>, RegionPiles>('GetRegionPilingSumAcountStatistics')

export const getPileReportByRegion = (span: ReportPeriod) =>
  loadReportRowsWithSummary(
    askSum(ordered(span)).then((sum) => sum && rounded(sum)),
    askRegions(ordered(span)).then((rows) => rows.map(rounded)),
  )

interface Parent {
  ParentProjectID: string
  ParentProjectName: string
}
interface PileType {
  PilingTypeName: string
  PilingRadiusName: string
}

const askParents = listAction<Ordered<RegionReportFilter>, Parent & PilingStatistics>(
  'GetProjectPilingSumAcountStatisticsParent',
)
const askTypes = listAction<Ordered<ReportPeriod & { ParentProjectID: string | null }>, PileType & PilingStatistics>(
  'GetPilingTypeNameStatisticsParent',
)

export const getPileReportByParentProject = async (span: RegionReportFilter) =>
  createPileReport(await askParents(ordered(span)))
export const getPileReportByType = async (span: ReportPeriod & { ParentProjectID: string | null }) =>
  createPileReport(await askTypes(ordered(span)))
