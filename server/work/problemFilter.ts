import { PROBLEM_STATUS } from '../../src/services/checkProblems/actions'
import type { ProblemFilter } from '../../src/services/checkProblems/lists'
import { readTime } from '../times'
import type { CheckProblem } from './checkProblems'

const { OPEN, RECTIFIED, UNASSIGNED } = PROBLEM_STATUS

/** Whose turn it is, by status. */
const pendingField: Record<number, 'RectificationID' | 'RetestID' | 'CreaterID'> =
  { [OPEN]: 'RectificationID', [RECTIFIED]: 'RetestID', [UNASSIGNED]: 'CreaterID' }

const plainFields = [
  'ProID', 'Status', 'ContractorsID', 'BuildingID', 'FloorID', 'RoomID', 'CreaterID', 'CheckProblemType',
  'ProblemLevel', 'ProblemType', 'CheckBatchID', 'CheckItemID',
] as const

const isGiven = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Query values of a page arrive as text, and it may send them on like that. */
const isSame = (one: unknown, other: unknown) => String(one) === String(other)

/** Makes the test for the problems that a list asks for. */
export function problemFilter(filter: ProblemFilter): (problem: CheckProblem) => boolean {
  const fields = plainFields.filter(field => isGiven(filter[field]))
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
      problem[pendingField[problem.Status] ?? ''] === filter.PendingPersonID),
    filter.UnRectification && (({ Status }: CheckProblem) => Status === OPEN || Status === UNASSIGNED),
    isGiven(filter.IsOutDate) && ((problem: CheckProblem) => isSame(isLate(problem), filter.IsOutDate)),
    (from ?? to) !== null && isTimely,
  ].filter(test => test !== false && test !== undefined) as ((problem: CheckProblem) => boolean)[]
  return problem => tests.every(test => test(problem))
}
