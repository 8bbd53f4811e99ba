import { PROBLEM_STATUS, STEP } from '../../src/services/checkProblems/actions'
import { groupBy } from '../../src/utils/lists'
import { readTime } from '../action'
import { memberships, type Project } from '../company/records'
import { type CheckProblem, checkProblems, problemTrackings } from '../work/checkProblems'
import { isLate, punctuality, type ReportCall, reportedProjects, reportedRows } from './report'

const { OPEN, RECTIFIED, UNASSIGNED, DONE, VOID } = PROBLEM_STATUS

interface Reported {
  problem: Readonly<CheckProblem>
  isLate: boolean
}

/** When each problem was last reported as rectified. */
function rectifications({ store }: ReportCall): Map<string, number | null> {
  const steps = store.whole.table(problemTrackings).where({ ProblemTrackingType: STEP.REPLY })
  return new Map(steps.map(({ CheckProblemID, CreateTime }) => [CheckProblemID, readTime(CreateTime)]))
}

function reportedProblems(call: ReportCall): Reported[] {
  const rectified = rectifications(call)
  const rows = reportedRows(call, {
    table: checkProblems, projectOf: ({ ProID }) => ProID, timeOf: ({ CreateTime }) => CreateTime,
    counts: ({ Status }) => Status !== VOID,
  })
  return rows.map(problem => ({
    problem, isLate: isLate(readTime(problem.RectificationDate), rectified.get(problem.CheckProblemID) ?? null),
  }))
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
