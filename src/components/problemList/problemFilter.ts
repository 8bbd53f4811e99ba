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

/** The choices in the panel "更多"; null for a filter without a choice. */
export type FilterPanelValues = Record<(typeof panelFields)[number], Choice>

export type ProblemFilterChoices = Partial<Record<string, Choice>>

export const filterPanelValuesOf = (wishes: ProblemFilterChoices) =>
  Object.fromEntries(panelFields.map((field) => [field, wishes[field] ?? null])) as FilterPanelValues

const numbers = ['CheckProblemType', 'ProblemType', 'dateSelected']
/** Query parameters that tell the page where to send a result: they are no filters. */
const answering = ['call', 'parent', 'path']

/** Returns the filters in the query with which the page was opened. */
export function filterChoicesInQuery(query: Record<string, unknown>): ProblemFilterChoices {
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

function createdIn(period: Choice | undefined): ProblemFilterChoices {
  const range = typeof period === 'number' && periods[period]?.()
  if (!range) return {}
  const [CreateStartTime, CreateEndTime] = [range.startDate, range.endDate].map((time) =>
    formatDate(time, 'yyyy/MM/dd hh:mm:ss'),
  )
  return { CreateStartTime, CreateEndTime }
}

/** Returns the filter for the server, without empty choices. `false` and 0 are choices. */
export function createProblemFilter({ dateSelected, ...wishes }: ProblemFilterChoices): ProblemFilter {
  const filter: ProblemFilterChoices = {
    ...wishes,
    UnRectification: wishes.IsOutDate === true || null,
    ...createdIn(dateSelected),
  }
  return Object.fromEntries(
    Object.entries(filter).filter(([, value]) => value !== undefined && value !== null && value !== ''),
  )
}
