/*
 * Loads and formats the numbers of workers planned and present on a day. The chosen day becomes a
 * date for `ask`, and `read` turns the rows into totals and lines. The day travels between pages
 * as a code, which `openWorkerArrivalsPage` writes and `useWorkerArrivals` reads.
 */
import { datesOfPeriod } from '@/components/dashboard'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import {
  type ProjectArrivals,
  type RegionArrivals,
  sumOfField,
  type UnitArrivals,
  roundedPercent,
} from '@/services/reportViews'
import { type FigureLine, useReportFigures } from './choice'
import { formatDate } from '@/utils'

export type WorkerArrivalDay = '昨日' | '今日'
export const WORKER_ARRIVAL_DAYS: readonly WorkerArrivalDay[] = ['昨日', '今日']

/**
 * Gives 1 for "昨日" and 2 for "今日". The order of the array therefore matters: `useWorkerArrivals`
 * compares the code with "2".
 */
const codeOf = (day: WorkerArrivalDay) => WORKER_ARRIVAL_DAYS.indexOf(day) + 1

export const workerArrivalCaptions = [{ text: '计划人数' }, { text: '实到人数', tone: 'green' }] as const
export const workerArrivalRateCaption = { text: '到岗率', unit: '%' }

export interface WorkerArrivalCounts {
  PlansCount: number
  TrueCount: number
}

/**
 * The rate carries its own "%", unlike the one in the totals, whose unit is in the caption. It can
 * exceed 100: 7 of 6 planned people give "117%".
 */
export const workerArrivalValues = ({ PlansCount, TrueCount }: WorkerArrivalCounts) => [
  PlansCount || 0,
  TrueCount || 0,
  `${roundedPercent(TrueCount, PlansCount)}%`,
]

/**
 * The rate comes from the sums, not from the rates of the rows: 21 of 24 and 7 of 6 make 28 of 30,
 * so 93.
 */
export function workerArrivalTotals(rows: readonly (WorkerArrivalCounts & object)[]) {
  const [planned, arrived] = [sumOfField(rows, 'PlansCount'), sumOfField(rows, 'TrueCount')]
  return [planned, arrived, roundedPercent(arrived, planned)]
}

/**
 * Loads how many people came to work on a day. The page starts with the day that was chosen on the page before, or else
 * with yesterday.
 */
export function useWorkerArrivals<Row extends RegionArrivals | ProjectArrivals | UnitArrivals>(
  ask: (wish: { Date: string }) => Promise<Row[]>,
  read: (rows: Row[]) => { totals: number[]; lines: FigureLine<Row>[] },
  logLabel: string,
) {
  const { code } = useQuery({ code: 'text' })
  return useReportFigures({
    start: (code === '2' ? '今日' : '昨日') as WorkerArrivalDay,
    needsNetwork: false,
    failure: () => undefined,
    logLabel,
    load: async (day) => read(await ask({ Date: formatDate(datesOfPeriod(day).startDate, 'yyyy/MM/dd') })),
  })
}

export const openWorkerArrivalsPage = (route: string, id: string, name: string, day: WorkerArrivalDay) =>
  NativeUtil.openPage(route, { id, name, code: codeOf(day) })
