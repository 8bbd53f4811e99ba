import { NativeUtil } from '@/native'
import type { DateRange } from '@/native/dateRanges'
import type { ProblemFilter } from '@/services/checkProblems'
import { formatDate } from '@/utils'

const panelFields = [
  'PendingPersonID',
  'CreaterID',
  'CheckProblemType',
  'ProblemLevel',
  'IsOutDate',
  'ProblemType',
  'dateSelected',
] as const

type Choice = string | number | boolean | null

/** What the panel "更多" holds; null where nothing is chosen. */
export type PanelValues = Record<(typeof panelFields)[number], Choice>

export type Wishes = Partial<Record<string, Choice>>

export const panelOf = (wishes: Wishes) =>
  Object.fromEntries(panelFields.map((field) => [field, wishes[field] ?? null])) as PanelValues

const numbers = ['CheckProblemType', 'ProblemType', 'dateSelected']
/** By these the page could answer whoever opened it. */
const answering = ['call', 'parent', 'path']

/** What the page was opened with. */
export function wishesOf(query: Record<string, unknown>): Wishes {
  const wishes = Object.entries(query)
    .filter(([field, value]) => value && !answering.includes(field))
    .map(([field, value]): [string, Choice] => {
      if (field === 'IsOutDate') return [field, true]
      return [field, numbers.includes(field) ? Number(value) : String(value)]
    })
  return Object.fromEntries(wishes)
}

const periods: (() => DateRange)[] = [
  () => NativeUtil.getWeekTime(),
  () => NativeUtil.getSomeMonTime(1),
  () => NativeUtil.getSomeMonTime(12),
]

function createdIn(period: Choice | undefined): Wishes {
  const range = typeof period === 'number' && periods[period]?.()
  if (!range) return {}
  const [CreateStartTime, CreateEndTime] = [range.startDate, range.endDate].map((time) =>
    formatDate(time, 'yyyy/MM/dd hh:mm:ss'),
  )
  return { CreateStartTime, CreateEndTime }
}

/** What the server is asked for. Nothing chosen is nothing sent; false and 0 are choices. */
export function problemFilter({ dateSelected, ...wishes }: Wishes): ProblemFilter {
  const filter: Wishes = { ...wishes, UnRectification: wishes.IsOutDate === true || null, ...createdIn(dateSelected) }
  return Object.fromEntries(
    Object.entries(filter).filter(([, value]) => value !== undefined && value !== null && value !== ''),
  )
}
