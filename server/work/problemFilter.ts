import { PROBLEM_STATUS } from '../../src/services/checkProblems/actions'
import type { QueriedFilter } from '../../src/services/checkProblems/queries'
import { checkItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { readTime } from '../times'
import { type CheckProblem, pendingPerson, rectifications } from './checkProblems'

const { OPEN, UNASSIGNED } = PROBLEM_STATUS

const plainFields = [
  'ProID', 'Status', 'ContractorsID', 'BuildingID', 'FloorID', 'RoomID', 'CreaterID', 'CheckProblemType',
  'ProblemLevel', 'ProblemType', 'CheckBatchID', 'CheckItemID', 'RectificationID',
] as const

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Query values of a page arrive as text, and it may send them on like that. */
const isSame = (one: unknown, other: unknown) => String(one) === String(other)

/** Makes the test for the problems that a list asks for. A batch may belong to another project than the list's. */
export function problemFilter(store: Store, filter: QueriedFilter): (problem: CheckProblem) => boolean {
  const fields = plainFields.filter(field => isGiven(filter[field]) && !(field === 'ProID' && filter.CheckBatchID))
  const [from, to] = [readTime(filter.CreateStartTime), readTime(filter.CreateEndTime)]
  const now = Date.now()
  const deadlineOf = (problem: CheckProblem) => readTime(problem.RectificationDate) ?? Infinity
  const isLate = (problem: CheckProblem) => deadlineOf(problem) < now
  const rectified = filter.IsOutDateRectification ? rectifications(store) : null
  const isTimely = ({ CreateTime }: CheckProblem) => {
    const time = readTime(CreateTime) ?? 0
    return time >= (from ?? -Infinity) && time <= (to ?? Infinity)
  }
  const tests = [
    (problem: CheckProblem) => fields.every(field => isSame(problem[field], filter[field])),
    isGiven(filter.PendingPersonID) && ((problem: CheckProblem) =>
      pendingPerson(store, problem) === filter.PendingPersonID),
    filter.UnRectification && (({ Status }: CheckProblem) => Status === OPEN || Status === UNASSIGNED),
    isGiven(filter.IsOutDate) && ((problem: CheckProblem) => isSame(isLate(problem), filter.IsOutDate)),
    (from ?? to) !== null && isTimely,
    filter.BuildIDList?.length && (({ BuildingID }: CheckProblem) => filter.BuildIDList!.includes(BuildingID ?? '')),
    filter.ProfessionID && (({ CheckItemID }: CheckProblem) =>
      store.table(checkItems).get(CheckItemID ?? '')?.ProfessionID === filter.ProfessionID),
    rectified && ((problem: CheckProblem) => (rectified.get(problem.CheckProblemID) ?? 0) > deadlineOf(problem)),
  ].filter(Boolean) as ((problem: CheckProblem) => boolean)[]
  return problem => tests.every(test => test(problem))
}
