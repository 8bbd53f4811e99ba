import { action, listOf } from '@/app/request/actions'
import { total } from '@/utils/numbers'
import { type Region, type RegionSpan, type ReportSpan, sumOf, trueShare, withSummary } from './statistics'

interface Declarations {
  /** Number of piles that were accepted in the period. */
  Sum: number
  /** The share of these piles that were declared in time, in percent. `Bcount`: the number declared late. */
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
  Sum: total(row.Sum),
  Bcount: total(row.Bcount),
  AcountPercent: wholePercent(row.AcountPercent),
})

/** Rounds the rows and sums them up. In the summary, `AllPercent` is the share of piles declared in time. */
export function withTotals<Row extends PilingStatistics>(list: readonly Row[]) {
  const rows = list.map((row) => ({ ...rounded(row), AllPercent: wholePercent(row.AllPercent) }))
  const [AllSum, ALLAcount] = [sumOf(rows, 'Sum'), sumOf(rows, 'Acount')]
  return {
    rows,
    summary: {
      AllSum,
      ALLAcount,
      AllBcount: sumOf(rows, 'Bcount'),
      AllImgSum: sumOf(rows, 'ImgSum'),
      AllSumCountAll: sumOf(rows, 'SumCountAll'),
      AllPercent: trueShare(ALLAcount, AllSum),
    },
  }
}

type Ordered<Span> = Span & { OrderBy: string }
const ordered = <Span>(span: Span): Ordered<Span> => ({ ...span, OrderBy: 'AcountPercent DESC' })

const askSum = action<Ordered<ReportSpan>, Declarations | null>('PilingApplyGetPilingSumAcount')
export type RegionPiles = Region & Declarations

const askRegions = listOf<Ordered<ReportSpan>, RegionPiles>('GetRegionPilingSumAcountStatistics')

export const getRegionPiles = (span: ReportSpan) =>
  withSummary(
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

const askParents = listOf<Ordered<RegionSpan>, Parent & PilingStatistics>('GetProjectPilingSumAcountStatisticsParent')
const askTypes = listOf<Ordered<ReportSpan & { ParentProjectID: string | null }>, PileType & PilingStatistics>(
  'GetPilingTypeNameStatisticsParent',
)

export const getParentPiles = async (span: RegionSpan) => withTotals(await askParents(ordered(span)))
export const getTypePiles = async (span: ReportSpan & { ParentProjectID: string | null }) =>
  withTotals(await askTypes(ordered(span)))
