import { PROBLEM_STATUS } from '../../src/services/checkProblems/actions'
import { groupBy } from '../../src/utils/lists'
import { readTime } from '../action'
import { memberships, type Project } from '../company/records'
import type { Store } from '../store/store'
import { type CheckProblem, checkProblems, rectifications } from '../work/checkProblems'
import { isLate, punctuality, type ReportCall, reportedProjects, reportedRows } from './report'

const { OPEN, RECTIFIED, UNASSIGNED, DONE, VOID } = PROBLEM_STATUS

interface Reported {
  problem: Readonly<CheckProblem>
  isLate: boolean
}

const counts = ({ Status }: CheckProblem) => Status !== VOID

function judgedByTime(store: Store, problems: readonly Readonly<CheckProblem>[]): Reported[] {
  const rectified = rectifications(store)
  return problems.map(problem => ({
    problem, isLate: isLate(readTime(problem.RectificationDate), rectified.get(problem.CheckProblemID) ?? null),
  }))
}

const reportedProblems = (call: ReportCall) => judgedByTime(call.store.whole, reportedRows(call, {
  table: checkProblems, projectOf: ({ ProID }) => ProID, timeOf: ({ CreateTime }) => CreateTime, counts,
}))

/** How many of the problems are done, and how many were not late, as parts of 1. */
export function problemRates(store: Store, problems: readonly CheckProblem[]) {
  const counted = judgedByTime(store, problems.filter(counts))
  const share = (isMeant: (row: Reported) => boolean) => counted.filter(isMeant).length / (counted.length || 1)
  return { done: share(({ problem }) => problem.Status === DONE), punctual: share(row => !row.isLate) }
}

export const checkProblemFigures = (call: ReportCall) => punctuality(reportedProblems(call), problem => problem.isLate)

const SPECIAL = 2
type Inspection = 'GroupInspection' | 'RegionInspection' | 'ProjectInspection' | 'DailyCheckProblem'

/** Who comes from the group or the region to look at a site does so on an inspection. */
function inspectionsOf({ store }: ReportCall, places: readonly Readonly<Project>[]) {
  const members = (OrgID: string) => new Set(store.table(memberships).where({ OrgID }).map(({ AccountID }) => AccountID))
  const people = new Map(places.flatMap(({ TopOrgID, RegionOrgID }) => [TopOrgID, RegionOrgID])
    .map(organisation => [organisation, members(organisation)]))
  const placeOf = new Map(places.map(place => [place.ProID, place]))
  return ({ ProID, CreaterID, ProblemType }: CheckProblem): Inspection => {
    const place = placeOf.get(ProID)!
    if (people.get(place.TopOrgID)!.has(CreaterID)) return 'GroupInspection'
    if (people.get(place.RegionOrgID)!.has(CreaterID)) return 'RegionInspection'
    return ProblemType === SPECIAL ? 'ProjectInspection' : 'DailyCheckProblem'
  }
}

function problemCounts(rows: readonly Reported[], inspectionOf: (problem: CheckProblem) => Inspection) {
  const late = (list: readonly Reported[]) => list.filter(row => row.isLate).length
  const of = (inspection: Inspection) => {
    const list = rows.filter(({ problem }) => inspectionOf(problem) === inspection)
    return { [`${inspection}Count`]: list.length, [`${inspection}OverdueCount`]: late(list) }
  }
  return {
    CheckProblemCount: rows.length, OverdueCount: late(rows),
    ...of('GroupInspection'), ...of('RegionInspection'), ...of('ProjectInspection'), ...of('DailyCheckProblem'),
  }
}

/** By region, or by project for whoever names a region. */
export function placeStatistics(call: ReportCall) {
  const places = reportedProjects(call)
  const inspectionOf = inspectionsOf(call, places)
  const key = call.content?.RegionOrgID ? 'ProID' : 'RegionOrgID'
  const problems = groupBy(reportedProblems(call), ({ problem }) => problem.ProID)
  return [...groupBy(places, place => place[key])].map(([id, group]) => ({
    ...(key === 'ProID'
      ? { ProID: id, ProName: group[0]!.ProName }
      : { RegionOrgID: id, RegionOrgName: group[0]!.AreaOrgName }),
    ...problemCounts(group.flatMap(({ ProID }) => problems.get(ProID) ?? []), inspectionOf),
  }))
}

export function unitStatistics(call: ReportCall) {
  const inspectionOf = inspectionsOf(call, reportedProjects(call))
  const assigned = reportedProblems(call).filter(({ problem }) => problem.ContractorsID)
  return [...groupBy(assigned, ({ problem }) => problem.ContractorsID!)].map(([ContractorsID, rows]) => ({
    ContractorsID, ContractorsOrgName: rows[0]!.problem.ContractorsName, ...problemCounts(rows, inspectionOf),
  }))
}

export function submitterStatistics(call: ReportCall) {
  return [...groupBy(reportedProblems(call), ({ problem }) => problem.CreaterID)].map(([CreaterID, rows]) => {
    const count = (...statuses: number[]) => rows.filter(({ problem }) => statuses.includes(problem.Status)).length
    return {
      CreaterID, CreaterName: rows[0]!.problem.CreaterName, ToBeRectifiedCount: count(OPEN, UNASSIGNED),
      PendingRetestCount: count(RECTIFIED), SalesItemsCount: count(DONE), CheckProblemCount: rows.length,
    }
  })
}
