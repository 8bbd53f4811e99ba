import type { FollowUpFilter } from '../../src/services/checkProblems/queries'
import { NO_ID } from '../company/records'
import { checkItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { createPeriodFilter } from '../times'
import { type CheckProblem, findPendingPerson } from './checkProblems'
import { createProblemDeadlineChecks } from './problemDeadlines'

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

/** Compares as text, since pages may send numbers and flags as text. */
const isSame = (one: unknown, other: unknown) => String(one) === String(other)

/**
 * Returns a test for the problems that match a filter. A filter by batch ignores the project: the batch may belong to
 * another one.
 */
export function createProblemFilterCheck(store: Store, filter: FollowUpFilter): (problem: CheckProblem) => boolean {
  const fields = plainFields.filter((field) => isGiven(filter[field]) && !(field === 'ProID' && filter.CheckBatchID))
  const isInPeriod = createPeriodFilter(filter.CreateStartTime, filter.CreateEndTime)
  const deadlines = createProblemDeadlineChecks(store)
  const tests = [
    // `NO_ID` in the filter finds problems whose field is empty.
    (problem: CheckProblem) => fields.every((field) => isSame(problem[field] || NO_ID, filter[field])),
    isGiven(filter.PendingPersonID) &&
      ((problem: CheckProblem) => findPendingPerson(store, problem) === filter.PendingPersonID),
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
