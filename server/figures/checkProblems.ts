import { PROBLEM_STATUS, PROBLEM_TYPE } from '../../src/services/checkProblems/actions'
import { groupBy } from '../../src/utils/lists'
import { NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { type CheckProblem, checkProblems } from '../work/checkProblems'
import { inspectionBatches } from '../work/specialInspection'
import { createProblemDeadlineChecks } from '../work/problemDeadlines'
import {
  placeNamingFor,
  createReportRowsByPlace,
  punctualityCounts,
  type ReportCall,
  findReportedRecords,
} from './report'

const { OPEN, RECTIFIED, UNASSIGNED, DONE, VOID } = PROBLEM_STATUS

/** A problem that isn't void, with the verdict whether it is late. */
export interface CountedProblem {
  problem: Readonly<CheckProblem>
  isLate: boolean
}

/** Leaves out void problems, and marks the others as late or in time. */
export function markLateProblems(store: Store, problems: readonly Readonly<CheckProblem>[]): CountedProblem[] {
  const { isLate } = createProblemDeadlineChecks(store)
  return problems.filter(({ Status }) => Status !== VOID).map((problem) => ({ problem, isLate: isLate(problem) }))
}

/** The problems that a report covers, by its projects and period. */
const reportedProblems = (call: ReportCall): CountedProblem[] =>
  markLateProblems(
    call.store,
    findReportedRecords(call, {
      table: checkProblems,
      projectOf: ({ ProID }) => ProID,
      timeOf: ({ CreateTime }) => CreateTime,
    }),
  )

/** The shares of problems that are done and that aren't late, from 0 to 1. */
export function doneAndPunctualProblemShares(store: Store, problems: readonly CheckProblem[]) {
  const counted = markLateProblems(store, problems)
  const share = (isMeant: (row: CountedProblem) => boolean) => counted.filter(isMeant).length / (counted.length || 1)
  return { done: share(({ problem }) => problem.Status === DONE), punctual: share((row) => !row.isLate) }
}

export const countLateProblems = (rows: readonly CountedProblem[]) => rows.filter(({ isLate }) => isLate).length

export const countProblemPunctuality = (call: ReportCall) => punctualityCounts(reportedProblems(call))

const LEVELS = { 1: 'GroupInspection', 2: 'RegionInspection', 3: 'ProjectInspection' } as const
type Inspection = (typeof LEVELS)[keyof typeof LEVELS] | 'DailyCheckProblem'

/**
 * The level of the special inspection that found a problem: group, region or project. Other problems count as daily
 * work.
 */
const inspectionOf =
  ({ whole }: Store) =>
  ({ ProblemType, CheckBatchID }: CheckProblem): Inspection => {
    const batch =
      ProblemType === PROBLEM_TYPE.SPECIAL ? whole.table(inspectionBatches).get(CheckBatchID ?? '') : undefined
    return LEVELS[batch?.CheckType as keyof typeof LEVELS] ?? 'DailyCheckProblem'
  }

function problemCounts(store: Store, rows: readonly CountedProblem[]) {
  const groups = groupBy(rows, ({ problem }) => inspectionOf(store)(problem))
  const of = (inspection: Inspection) => {
    const list = groups.get(inspection) ?? []
    return { [`${inspection}Count`]: list.length, [`${inspection}OverdueCount`]: countLateProblems(list) }
  }
  return {
    CheckProblemCount: rows.length,
    OverdueCount: countLateProblems(rows),
    ...of('GroupInspection'),
    ...of('RegionInspection'),
    ...of('ProjectInspection'),
    ...of('DailyCheckProblem'),
  }
}

export const problemsByProject = (call: ReportCall) => groupBy(reportedProblems(call), ({ problem }) => problem.ProID)

export function problemCountsByPlace(call: ReportCall) {
  const all = problemsByProject(call)
  return createReportRowsByPlace(call, placeNamingFor(call), (own) => problemCounts(call.store, own(all)))
}

/** Groups problems by the contractor that must rectify them. Leaves out problems without a contractor. */
export const groupProblemsByContractor = (rows: readonly CountedProblem[]) =>
  [
    ...groupBy(
      rows.filter(({ problem }) => problem.ContractorsID),
      ({ problem }) => problem.ContractorsID!,
    ),
  ].map(([ContractorsID, own]) => ({ ContractorsID, ContractorsName: own[0]!.problem.ContractorsName, rows: own }))

/**
 * Counts the problems of each contractor. Problems without one get a row of their own, so that the table adds up to its
 * total.
 */
export function problemCountsByContractor(call: ReportCall) {
  const all = reportedProblems(call)
  const others = {
    ContractorsID: NO_ID,
    ContractorsName: '甲方/其他单位',
    rows: all.filter(({ problem }) => !problem.ContractorsID),
  }
  return [...groupProblemsByContractor(all), ...(others.rows.length ? [others] : [])].map(
    ({ ContractorsID, ContractorsName, rows }) => ({
      ContractorsID,
      ContractorsOrgName: ContractorsName,
      ...problemCounts(call.store, rows),
    }),
  )
}

export function problemCountsBySubmitter(call: ReportCall) {
  return [...groupBy(reportedProblems(call), ({ problem }) => problem.CreaterID)].map(([CreaterID, rows]) => {
    const count = (...statuses: number[]) => rows.filter(({ problem }) => statuses.includes(problem.Status)).length
    return {
      CreaterID,
      CreaterName: rows[0]!.problem.CreaterName,
      ToBeRectifiedCount: count(OPEN, UNASSIGNED),
      PendingRetestCount: count(RECTIFIED),
      SalesItemsCount: count(DONE),
      CheckProblemCount: rows.length,
    }
  })
}
