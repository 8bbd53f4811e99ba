import type { QueriedFilter } from '../../src/services/checkProblems/queries'
import { zeroId } from '../company/records'
import { checkItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { periodTest } from '../times'
import { type CheckProblem, pendingPerson } from './checkProblems'
import { problemDeadlines } from './problemDeadlines'

const plainFields = [
  'ProID',
  'Status',
  'ContractorsID',
  'BuildingID',
  'FloorID',
  'RoomID',
  'CreaterID',
  'CheckProblemType',
  'ProblemLevel',
  'ProblemType',
  'CheckBatchID',
  'CheckItemID',
  'RectificationID',
] as const

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Query values of a page arrive as text, and it may send them on like that. */
const isSame = (one: unknown, other: unknown) => String(one) === String(other)

/** Makes the test for the problems that a list asks for. A batch may belong to another project than the list's. */
export function problemFilter(store: Store, filter: QueriedFilter): (problem: CheckProblem) => boolean {
  const fields = plainFields.filter((field) => isGiven(filter[field]) && !(field === 'ProID' && filter.CheckBatchID))
  const isInPeriod = periodTest(filter.CreateStartTime, filter.CreateEndTime)
  const deadlines = problemDeadlines(store)
  const tests = [
    // The id of nothing finds those that name nobody, or no such place.
    (problem: CheckProblem) => fields.every((field) => isSame(problem[field] || zeroId, filter[field])),
    isGiven(filter.PendingPersonID) &&
      ((problem: CheckProblem) => pendingPerson(store, problem) === filter.PendingPersonID),
    filter.UnRectification && deadlines.isUnrectified,
    isGiven(filter.IsOutDate) && ((problem: CheckProblem) => isSame(deadlines.isPast(problem), filter.IsOutDate)),
    ({ CreateTime }: CheckProblem) => isInPeriod(CreateTime),
    filter.BuildIDList?.length && (({ BuildingID }: CheckProblem) => filter.BuildIDList!.includes(BuildingID ?? '')),
    filter.ProfessionID &&
      (({ CheckItemID }: CheckProblem) =>
        store.table(checkItems).get(CheckItemID ?? '')?.ProfessionID === filter.ProfessionID),
    filter.IsOutDateRectification && deadlines.wasRectifiedLate,
  ].filter(Boolean) as ((problem: CheckProblem) => boolean)[]
  return (problem) => tests.every((test) => test(problem))
}
