import { PROBLEM_STATUS } from '../../src/services/checkProblems/actions'
import type { ProblemFilter } from '../../src/services/checkProblems/lists'
import type { Store } from '../store/store'
import { readTime } from '../times'
import { type CheckProblem, pendingPerson } from './checkProblems'

const { OPEN, UNASSIGNED } = PROBLEM_STATUS

const plainFields = [
  'ProID', 'Status', 'ContractorsID', 'BuildingID', 'FloorID', 'RoomID', 'CreaterID', 'CheckProblemType',
  'ProblemLevel', 'ProblemType', 'CheckBatchID', 'CheckItemID',
] as const

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Query values of a page arrive as text, and it may send them on like that. */
const isSame = (one: unknown, other: unknown) => String(one) === String(other)

/** Makes the test for the problems that a list asks for. A batch may belong to another project than the list's. */
export function problemFilter(store: Store, filter: ProblemFilter): (problem: CheckProblem) => boolean {
  const fields = plainFields.filter(field => isGiven(filter[field]) && !(field === 'ProID' && filter.CheckBatchID))
  const [from, to] = [readTime(filter.CreateStartTime), readTime(filter.CreateEndTime)]
  const now = Date.now()
  const isLate = (problem: CheckProblem) => (readTime(problem.RectificationDate) ?? Infinity) < now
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
  ].filter(test => test !== false && test !== undefined) as ((problem: CheckProblem) => boolean)[]
  return problem => tests.every(test => test(problem))
}
