import { PROBLEM_STATUS, STEP } from '../../src/services/checkProblems/actions'
import type { Store } from '../store/store'
import { readTime } from '../times'
import { type CheckProblem, problemTrackings } from './checkProblems'

const { OPEN, UNASSIGNED } = PROBLEM_STATUS

/** When each problem was last reported as rectified, as text. */
function rectifications({ whole }: Store): Map<string, string> {
  const steps = whole.table(problemTrackings).where({ ProblemTrackingType: STEP.REPLY })
  return new Map(steps.map(({ CheckProblemID, CreateTime }) => [CheckProblemID, CreateTime]))
}

/** How problems stand to their deadlines now: lists, counts and reports all go by this. */
export function problemDeadlines(store: Store) {
  const now = Date.now()
  let known: Map<string, string> | undefined
  const deadlineOf = ({ RectificationDate }: CheckProblem) => readTime(RectificationDate) ?? Infinity
  const isUnrectified = ({ Status }: CheckProblem) => Status === OPEN || Status === UNASSIGNED
  const isPast = (problem: CheckProblem) => deadlineOf(problem) < now
  /** Undefined where it wasn't, or has to be done once more. */
  const rectifiedAt = (problem: CheckProblem) =>
    isUnrectified(problem) ? undefined : (known ??= rectifications(store)).get(problem.CheckProblemID)
  const wasRectifiedLate = (problem: CheckProblem) => (readTime(rectifiedAt(problem)) ?? 0) > deadlineOf(problem)
  return {
    isUnrectified,
    isPast,
    rectifiedAt,
    wasRectifiedLate,
    isLate: (problem: CheckProblem) => (isUnrectified(problem) ? isPast(problem) : wasRectifiedLate(problem)),
  }
}
