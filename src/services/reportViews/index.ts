import { serverAction, listAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { type MonthChartValues, createMonthChartValues } from './months'
import { percentText, shortPercentageOf, shortenPercentage } from './rates'
import { type ParentFields, type ParentNode, createTreeByParent } from './trees'

export { GetAllOrgTree } from '@/services/reports'
export { sumOfField, roundedPercent } from '@/services/reports/statistics'
export type { MonthChartValues } from './months'
export { percentText, shortPercentageOf } from './rates'
export { type ParentNode, createTreeByParent } from './trees'

/** A period. Without `StartTime` and `EndTime`: all time. */
export interface PeriodFilter {
  StartTime?: string
  EndTime?: string
}

export interface AreaFilter extends PeriodFilter {
  AreaOrgID: string
}

/** Filter of a monthly chart. Without `AreaOrgID` the chart covers the whole group. */
export type TrendFilter = PeriodFilter & { AreaOrgID?: string }

interface Counts {
  ACount: number
  BCount: number
}
interface ThreeCounts extends Counts {
  CCount: number
}
interface Region {
  OrgID: string
  OrgName: string
}

export interface ReportedProject {
  ProID: string
  ProName: string
  ParentProjectID: string
  ParentProjectName: string
}

const kinship: ParentFields<ReportedProject> = {
  id: 'ProID',
  title: 'ProName',
  parent: 'ParentProjectID',
  parentTitle: 'ParentProjectName',
}

/**
 * Returns a function that requests figures with the action `key` or, for the user's firm alone, with the action
 * `ofFirm`.
 */
function allOrOwnFirm<Wish, Answer>(key: EndpointKey, ofFirm: EndpointKey) {
  const [all, own] = [serverAction<Wish, Answer>(key), serverAction<Wish, Answer>(ofFirm)]
  return (wish: Wish, isOfFirm = false) => (isOfFirm ? own : all)(wish)
}

type Rows<Row> = Row[] | null

/** Lists projects below the larger projects to which they belong. */
export const createProjectTree = <Row extends ReportedProject>(
  rows: readonly Row[],
  counts: Parameters<typeof createTreeByParent<Row>>[2],
) => createTreeByParent<Row>(rows, kinship, counts)

/** Turns the rows of projects into a tree. Returns an empty list or null unchanged. */
const treeOf = <Row extends ReportedProject>(
  rows: Rows<Row>,
  ...counts: Parameters<typeof createTreeByParent<Row>>[2][number][]
) => (rows?.length ? createProjectTree(rows, counts) : (rows as [] | null))

export const GetRegionScheduleProjectCount = serverAction<void, Rows<Region & Counts>>('GetRegionScheduleProjectCount')

const scheduleCounts = serverAction<{ AreaOrgID: string }, Rows<ReportedProject & Counts>>('GetScheduleProjectCount')
export const GetScheduleProjectCount = async (wish: { AreaOrgID: string }) =>
  treeOf(await scheduleCounts(wish), 'ACount', 'BCount')

const problemCounts = allOrOwnFirm<AreaFilter, Rows<ReportedProject & ThreeCounts>>(
  'GetCheckProblemProjectCount',
  'GetRectificationCheckProblemProjectCount',
)
export const GetCheckProblemProjectCount = async (wish: AreaFilter, isOfFirm?: boolean) =>
  treeOf(await problemCounts(wish, isOfFirm), 'ACount', 'BCount', 'CCount')

export const GetRegionCheckProblemProjectCount = serverAction<AreaFilter, Rows<Region & ThreeCounts>>(
  'GetRegionCheckProblemProjectCount',
)

export interface CheckItemFilter {
  CheckProblemType: number
  CreateStartTime?: string
  CreateEndTime?: string
  RegionOrgID?: string
  OrgRectificationOrgID?: string
}

export interface CheckItemCount {
  CheckItemName: string
  Count: number
}

export const GetOrgCheckItemGroup = allOrOwnFirm<CheckItemFilter, Rows<CheckItemCount>>(
  'GetOrgCheckItemGroup',
  'GetRectificationOrgCheckItemGroup',
)

const acceptanceCounts = allOrOwnFirm<AreaFilter, Rows<ReportedProject & Counts>>(
  'GetProcessAcceptanceProjectCount',
  'GetCreateOrgProcessAcceptanceProjectCount',
)
export const GetProcessAcceptanceProjectCount = async (wish: AreaFilter, isOfFirm?: boolean) =>
  treeOf(await acceptanceCounts(wish, isOfFirm), 'ACount', 'BCount')

export const GetRegionProcessAcceptanceProjectCount = serverAction<AreaFilter>('GetRegionProcessAcceptanceProjectCount')
export const GetProcessAcceptanceReportStatistics = serverAction<PeriodFilter>('GetProcessAcceptanceReportStatistics')

/** Of `BCount` acceptances, `ACount` were in time. `CCount`: the share in percent; may be missing if `BCount` is 0. */
interface Timely extends Counts {
  ID: string
  Name: string
  CCount?: number
}
interface TimelyProject extends Omit<Timely, 'CCount'> {
  CCount: number | string
  PID: string
  PName: string
}

export const GetRegionProcessAcceptanceTimelyPassRate = serverAction<AreaFilter, Rows<Timely>>(
  'GetRegionProcessAcceptanceTimelyPassRate',
)

const timelyProjects = allOrOwnFirm<AreaFilter, Rows<TimelyProject>>(
  'GetProcessAcceptanceTimelyPassRate',
  'GetCreateOrgProcessAcceptanceTimelyPassRate',
)

export async function GetProcessAcceptanceTimelyPassRate(
  wish: AreaFilter,
  isOfFirm?: boolean,
): Promise<ParentNode<TimelyProject>[] | null> {
  const rows = await timelyProjects(wish, isOfFirm)
  if (!rows?.length) return rows as [] | null
  const fixed = rows.map((row) => {
    // Without this check a missing rate would be shown as "0.00%", although there were acceptances.
    if ((row.CCount ?? '') === '' && row.BCount) throw new Error(`${row.Name} has no rate`)
    return { ...row, CCount: percentText(Number(row.CCount), 100) }
  })
  const roots = createTreeByParent<TimelyProject>(
    fixed,
    { id: 'ID', title: 'Name', parent: 'PID', parentTitle: 'PName' },
    ['ACount', 'BCount'],
  )
  return roots.map((root) => ({ ...root, obj: { ...root.obj, CCount: percentText(root.obj.ACount, root.obj.BCount) } }))
}

export const GetMeasureCount = allOrOwnFirm<AreaFilter, unknown>('GetMeasureCount', 'GetOrgMeasureCount')

/** `ACount`: the measured points, of which `BCount` are out of tolerance. */
export const GetMeasureGroupCount = serverAction<AreaFilter, Rows<Region & Counts>>('GetMeasureGroupCount')

/** The share of points within tolerance, in percent: "98.50" */
export const measurePassPercentText = ({ ACount, BCount }: Counts) => percentText(ACount - (BCount || 0), ACount)

type MeasuredProject = ReportedProject & Counts & { rate?: number | string }

const measuredProjects = allOrOwnFirm<AreaFilter, MeasuredProject[]>(
  'GetMeasureGroupProjectCount',
  'GetOrgMeasureGroupProjectCount',
)

export async function GetMeasureGroupProjectCount(
  wish: AreaFilter,
  isOfFirm?: boolean,
): Promise<ParentNode<MeasuredProject>[]> {
  const rows = (await measuredProjects(wish, isOfFirm)).map((row) => ({ ...row, rate: measurePassPercentText(row) }))
  return createProjectTree<MeasuredProject>(rows, ['ACount', 'BCount']).map((root) => {
    const { ACount, BCount } = root.obj
    return { ...root, obj: { ...root.obj, rate: shortPercentageOf(ACount - BCount, ACount) } }
  })
}

const TEN_THOUSAND = 10_000

/** Returns a function that requests the monthly values of a chart with bars and a line. */
function trend<Row>(
  keys: [EndpointKey, EndpointKey],
  dateOf: (row: Row) => string,
  valuesOf: Parameters<typeof createMonthChartValues<Row>>[3],
) {
  const ask = allOrOwnFirm<TrendFilter, Row[]>(...keys)
  return async (wish: TrendFilter, months: number, isOfFirm?: boolean): Promise<MonthChartValues> =>
    createMonthChartValues(await ask(wish, isOfFirm), months, dateOf, valuesOf)
}

/** Requests the measured points of each month. The bars show them in units of 10,000. */
export const GetMonMeasureTendencyCount = trend<Partial<Counts> & { Date: string }>(
  ['GetMonMeasureTendencyCount', 'GetOrgMonMeasureTendencyCount'],
  ({ Date }) => Date,
  ({ ACount = 0, BCount = 0 }) => ({
    bar: (ACount / TEN_THOUSAND).toFixed(2),
    percent: shortPercentageOf(ACount - BCount, ACount),
  }),
)

export const GetMonProcessAcceptanceTendencyCount = trend<Counts & { Date: string }>(
  ['GetMonProcessAcceptanceTendencyCount', 'GetOrgMonProcessAcceptanceTendencyCount'],
  ({ Date }) => Date,
  ({ ACount, BCount }) => ({ bar: ACount, percent: shortPercentageOf(BCount, ACount) }),
)

export const GetMonProcessAcceptanceTimelyPassRate = trend<Pick<ThreeCounts, 'BCount' | 'CCount'> & { Name: string }>(
  ['GetMonProcessAcceptanceTimelyPassRate', 'GetOrgMonProcessAcceptanceTimelyPassRate'],
  ({ Name }) => Name,
  ({ BCount, CCount }) => ({ bar: BCount, percent: shortenPercentage(CCount) }),
)

interface Batches {
  PassCount: number
  AcceptanceCount: number
}

export const GetMaterialAcceptanceRegionList = serverAction<PeriodFilter, Rows<Region & Batches>>(
  'GetMaterialAcceptanceRegionList',
)
export const GetMaterialAcceptanceProjectList = serverAction<
  PeriodFilter & { RegionID: string },
  Rows<ReportedProject & Batches>
>('GetMaterialAcceptanceProjectList')
export const GetMaterialAcceptanceMaterialTypeList = serverAction<
  { RegionID?: string; OrderBy: `PassRate ${'asc' | 'desc'}` },
  Rows<{ MaterialTypeName: string; AcceptanceCount: number; PassRate: number }>
>('GetMaterialAcceptanceMaterialTypeList')
export const GetMaterialAcceptanceCount = serverAction<PeriodFilter>('GetMaterialAcceptanceCount')

export interface PitState {
  FoundationPitID: string
  FoundationPitCode: string
  ObservationState: number
}

export const EngineeringFoundationPitGetLastList = serverAction<
  { IsDeleted: 0; ProjectRegionOrgID?: string | null },
  Rows<PitState>
>('EngineeringFoundationPitGetLastList')

interface Arrivals {
  PlansCount: number
  TrueCount: number
}
export type RegionArrivals = Arrivals & { RegionOrgID: string; RegionOrgName: string }
export type ProjectArrivals = Arrivals & {
  ProjectID: string
  ProjectName: string
  ParentProjectID: string
  ParentProjectName: string
}
/** The workers of one trade from one firm. `PlansCount` is the plan for the whole trade, repeated for each firm. */
export type UnitArrivals = Arrivals & {
  WorkTypeID: string
  WorkTypeName: string
  ObjIndex: number
  SubordinateUnitsID: string
  ShortName: string | null
}

/** Counts the workers who came on a day: by region, by project of a region, or by trade and firm of a project. */
export const GetPostArrivalSituationList = <Row extends RegionArrivals | ProjectArrivals | UnitArrivals>(wish: {
  Date: string
  RegionOrgID?: string
  ProjectID?: string
}) => listAction<typeof wish, Row>('GetPostArrivalSituationList')(wish)
