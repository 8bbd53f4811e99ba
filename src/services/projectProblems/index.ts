import { serverAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { PROBLEM_STATUS, CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import { monthOfDate, lastMonthNumbers } from '@/services/reports/months'
import { sumCounts } from '@/utils/numbers'

interface OfProject {
  ProID: string
}

/** Filter by project and period. Both times are null for all time. */
type InPeriod = OfProject & { StartTime: string | null; EndTime: string | null }
type CreatedIn = OfProject & { CreateStartTime: string | null; CreateEndTime: string | null }

/** The portal for contractors adds the id of the firm that rectifies the problems to its requests. */
interface OfFirm {
  OrgRectificationOrgID?: string
}

interface StatusRow {
  CheckProblemType: number
  Status: number
  Count: number
}

export interface CheckItemCountRow {
  CheckItemName: string | null
  Count: number
}

export interface ContractorCountRow {
  ShortName: string | null
  ContractorsName: string
  /** Number of all problems. */
  ACount: number
  /** Number of problems from which the on-time rate is calculated. `CCount` of them are not late. */
  BCount: number
  CCount: number
}

interface MonthRow {
  Date: string
  SC: number | string
}

export interface ProblemMonthSeries {
  newList: number[]
  reactList: number[]
  mouthList: number[]
}

const COUNTED_STATUSES = [PROBLEM_STATUS.OPEN, PROBLEM_STATUS.RECTIFIED, PROBLEM_STATUS.DONE] as const

/**
 * A row for quality and one for safety, each with the counts for `COUNTED_STATUSES`. Empty if there are no problems.
 */
const statusCounts = (rows: readonly StatusRow[] | null): number[][] =>
  rows?.length
    ? [CHECK_PROBLEM_TYPE.QUALITY, CHECK_PROBLEM_TYPE.SAFETY].map((type) =>
        COUNTED_STATUSES.map((status) =>
          sumCounts(
            ...rows.filter((row) => row.CheckProblemType === type && row.Status === status).map(({ Count }) => Count),
          ),
        ),
      )
    : []

interface Months {
  NewList: MonthRow[] | null
  ReactList: MonthRow[] | null
}

function monthSeries(months: Months | null): ProblemMonthSeries {
  const mouthList = lastMonthNumbers(12)
  const valuesOf = (rows: MonthRow[] | null | undefined) =>
    mouthList.map((month) => Number(rows?.find(({ Date }) => Number(monthOfDate(Date)) === month)?.SC ?? 0))
  return { newList: valuesOf(months?.NewList), reactList: valuesOf(months?.ReactList).map(Math.trunc), mouthList }
}

interface Keys {
  count: EndpointKey
  rate: EndpointKey
  statuses: EndpointKey
  items: EndpointKey
  months: EndpointKey
}

function statsService({ count, rate, statuses, items, months }: Keys) {
  const getStatuses = serverAction<InPeriod, StatusRow[] | null>(statuses)
  const getMonths = serverAction<CreatedIn, Months | null>(months)
  return {
    GetCountCheckProblem: serverAction<OfProject & OfFirm & { UnRectification: true; IsOutDate: true }, number>(count),
    /** Returns the share from 0 to 1. */
    GetRectificationOnTimeRate: serverAction<OfProject & OfFirm, number>(rate),
    GetCheckProblemStatusCount: async (wish: InPeriod) => statusCounts(await getStatuses(wish)),
    GetCheckItemGroup: serverAction<CreatedIn & { CheckProblemType: number }, CheckItemCountRow[] | null>(items),
    GetMonSC2: async (wish: CreatedIn) => monthSeries(await getMonths(wish)),
  }
}

/** Requests statistics of the problems that the user may see in a project. */
export const checkProblemStatsService = {
  ...statsService({
    count: 'GetCountCheckProblem',
    rate: 'GetRectificationOnTimeRate',
    statuses: 'GetCheckProblemStatusCount',
    items: 'GetCheckItemGroup',
    months: 'GetMonSC2',
  }),
  GetCheckProblemContractorsCount: serverAction<InPeriod, ContractorCountRow[] | null>(
    'GetCheckProblemContractorsCount',
  ),
}

/** Requests statistics of the problems in a project that the user's firm has to rectify or has rectified. */
export const constructionCheckProblemStatsService = statsService({
  count: 'GetRectificationOrgCount',
  rate: 'GetOrgRectificationOnTimeRate',
  statuses: 'GetRectificationOrgCheckProblemStatusCount',
  items: 'GetRectificationOrgCheckItemGroup',
  months: 'GetRectificationOrgMonSC2',
})
