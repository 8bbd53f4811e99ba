import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import type { Store } from '../store/store'
import { parseTime } from '../times'
import { type CheckProblem, problemTrackings } from './checkProblems'

const { OPEN, UNASSIGNED } = PROBLEM_STATUS

/** When each problem was last reported as rectified, by the problem's ID. */
function rectifications({ whole }: Store): Map<string, string> {
  const steps = whole.table(problemTrackings).where({ ProblemTrackingType: PROBLEM_STEP.REPLY })
  return new Map(steps.map(({ CheckProblemID, CreateTime }) => [CheckProblemID, CreateTime]))
}

/** Returns tests that compare problems with their deadlines. */
export function createProblemDeadlineChecks(store: Store) {
  const now = Date.now()
  let rectificationTimes: Map<string, string> | undefined
  const deadlineOf = ({ RectificationDate }: CheckProblem) => parseTime(RectificationDate) ?? Infinity
  const isUnrectified = ({ Status }: CheckProblem) => Status === OPEN || Status === UNASSIGNED
  const isPast = (problem: CheckProblem) => deadlineOf(problem) < now
  /** When the problem was rectified; undefined if it wasn't, or has to be rectified once more. */
  const rectifiedAt = (problem: CheckProblem) =>
    isUnrectified(problem) ? undefined : (rectificationTimes ??= rectifications(store)).get(problem.CheckProblemID)
  const wasRectifiedLate = (problem: CheckProblem) => (parseTime(rectifiedAt(problem)) ?? 0) > deadlineOf(problem)
  return {
    isUnrectified,
    isPast,
    rectifiedAt,
    wasRectifiedLate,
    isLate: (problem: CheckProblem) => (isUnrectified(problem) ? isPast(problem) : wasRectifiedLate(problem)),
  }
}
