import type { FollowUpFilter } from '../../src/services/checkProblems/queries'
import { groupBy } from '../../src/utils/lists'
import { action, timeWithDashes, createPeriodFilter, parseTime, type SignedCall } from '../action'
import { requireProject } from '../company/access'
import type { CheckProblem } from '../work/checkProblems'
import { createProblemDeadlineChecks } from '../work/problemDeadlines'
import { findVisibleProblemsByFilter, type ProblemCall, findProblemsOfFirm } from '../work/problemLists'
import {
  groupProblemsByContractor,
  type CountedProblem,
  markLateProblems,
  countLateProblems,
  doneAndPunctualProblemShares,
} from './checkProblems'

/** Some pages name the period `StartTime` and `EndTime`, others `CreateStartTime` and `CreateEndTime`. */
type Wish = FollowUpFilter & { StartTime?: string | null; EndTime?: string | null }

const mostFirst =
  <Key extends string>(key: Key) =>
  (one: Record<Key, number>, other: Record<Key, number>) =>
    other[key] - one[key]

const monthOf = (time: string | undefined) => `${timeWithDashes(parseTime(time) ?? 0).slice(0, 7)}-01`

function byMonth(times: readonly (string | undefined)[], { CreateStartTime, CreateEndTime }: Wish) {
  const months = groupBy(times.filter(createPeriodFilter(CreateStartTime, CreateEndTime)), monthOf)
  return Array.from(months, ([Date, { length: SC }]) => ({ Date, SC }))
}

/**
 * The actions that return the problem figures of a project. `problemsOf` finds the problems that count for the user.
 */
function projectFigures(problemsOf: (call: ProblemCall) => CheckProblem[]) {
  const figure = (figureOf: (problems: CheckProblem[], call: SignedCall<Wish>) => unknown) =>
    action<Wish | null>((call) => {
      const { StartTime, EndTime, ...filter } = call.content ?? {}
      // Requests for a batch may name no project.
      if (!filter.CheckBatchID) requireProject(call, filter.ProID ?? '')
      const content = { CreateStartTime: StartTime ?? undefined, CreateEndTime: EndTime ?? undefined, ...filter }
      return figureOf(problemsOf({ ...call, content }), { ...call, content })
    })
  const judged = (figureOf: (problems: CountedProblem[]) => unknown) =>
    figure((problems, { store }) => figureOf(markLateProblems(store, problems)))

  return {
    count: figure(({ length }) => length),
    onTimeRate: figure((problems, { store }) => doneAndPunctualProblemShares(store, problems).punctual),
    byStatus: judged((rows) => {
      const groups = groupBy(rows, ({ problem: { CheckProblemType, Status } }) => `${CheckProblemType} ${Status}`)
      return Array.from(groups.values(), (group) => {
        const { CheckProblemType, Status } = group[0]!.problem
        return { CheckProblemType, Status, Count: group.length }
      })
    }),
    byItem: judged((rows) =>
      Array.from(
        groupBy(rows, ({ problem }) => problem.CheckItemID),
        ([CheckItemID, items]) => ({
          CheckItemID,
          CheckItemName: items[0]!.problem.CheckItemName ?? '',
          Count: items.length,
        }),
      ).sort(mostFirst('Count')),
    ),
    byContractor: judged((all) =>
      groupProblemsByContractor(all)
        .map(({ ContractorsName, rows }) => ({
          ShortName: '',
          ContractorsName,
          ACount: rows.length,
          BCount: rows.length,
          CCount: rows.length - countLateProblems(rows),
        }))
        .sort(mostFirst('ACount'))
        .slice(0, 5),
    ),
    /**
     * Counts new problems by the month of their registration, and rectified ones by the month of their rectification.
     */
    byMonth: action<Wish | null>((call) => {
      const wish = call.content ?? {}
      const { ProID } = requireProject(call, wish.ProID ?? '')
      const problems = markLateProblems(call.store, problemsOf({ ...call, content: { ProID } })).map(
        ({ problem }) => problem,
      )
      const { rectifiedAt } = createProblemDeadlineChecks(call.store)
      return {
        NewList: byMonth(
          problems.map(({ CreateTime }) => CreateTime),
          wish,
        ),
        ReactList: byMonth(problems.map(rectifiedAt), wish),
      }
    }),
  }
}

/**
 * Figures of the problems in which the user has a part or of which he gets a copy. The owner's people get figures of
 * all problems.
 */
export const visibleProblemFigureActions = projectFigures(findVisibleProblemsByFilter)
/** Figures of the problems that are assigned to the user's firm. */
export const firmProblemFigureActions = projectFigures(findProblemsOfFirm)
