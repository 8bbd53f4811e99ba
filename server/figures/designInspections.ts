/*
 * Works out the figures on design inspections: for a single batch, and for the projects of a
 * user's group or of one region. For the latter, `placesOf` picks the projects, `recordsIn`
 * collects their inspections and problems in the requested period, and `perPlace` splits these by
 * region or project before a function turns them into a row. Totals and shares of check items use
 * the same records without the split, which is why they agree with the rows. Void and deleted
 * problems are dropped while collecting, so the functions that count don't test for them again.
 */
import { DESIGN_PROBLEM_STATUS } from '../../src/services/designInspection/actions'
import type {
  DesignBatchRates,
  DesignCheckItemCount,
  DesignStatusCount,
} from '../../src/services/designInspection/lists'
import type {
  DesignCategoryShare,
  CheckTypeNumber,
  DesignFigureFilter,
  DesignInspectionNumbers,
  RegionFields,
  DesignOverview,
  DesignProblemNumbers,
  ProjectProblems,
} from '../../src/services/designFigures'
import { groupBy } from '../../src/utils/lists'
import { action, parseTime, type SignedCall } from '../action'
import { type Project, projects } from '../company/records'
import type { Store } from '../store/store'
import {
  designBatches,
  type DesignProblem,
  designProblems,
  createDesignProblemInTimeCheck,
} from '../work/designInspections'

/**
 * The request may come without a filter, so `content` can be null and is read with `?.`
 * throughout.
 */
export type DesignFigureCall = SignedCall<DesignFigureFilter | null>

/** An action that returns figures to users with this authority code. */
export const designFiguresAction = (right: string, run: (call: DesignFigureCall) => unknown) =>
  action<DesignFigureFilter | null>((call) => {
    // The result isn't used, so this can hold back the figures only by throwing. It has to stay
    // ahead of `run`.
    call.asker.requireRight(right)
    return run(call)
  })

type Problems = readonly DesignProblem[]

/**
 * Name of a top check item, compared with the stored text. Problems under any other top item count
 * as engineering problems.
 */
const DESIGN = '设计问题'
/** `CheckType` of an inspection: who carries it out, the group or a region. */
const GROUP = 1
const REGION = 2

const counts = ({ Status, IsDeleted }: DesignProblem) => Status !== DESIGN_PROBLEM_STATUS.VOID && !IsDeleted
const isClosed = ({ Status }: DesignProblem) => Status === DESIGN_PROBLEM_STATUS.CLOSED

/** The names of the problem's check item and of the items above it, the top one first. */
const itemsOf = ({ DesignInspectionCheckItemName }: DesignProblem) => (DesignInspectionCheckItemName ?? '').split(',')

/**
 * `Key`: the share of problems that are closed. `Value`: the share of these that were settled in time. Both from 0 to
 * 1.
 */
export function closedAndPunctualDesignShares(store: Store, problems: Problems): DesignBatchRates {
  const closed = problems.filter(isClosed)
  // For example, 24 problems with 9 closed, 7 of them in time, give `Key` 0.375 and `Value`
  // 0.777…. Without closed problems the check isn't even created, and the divisor 1 below makes
  // the share 0 instead of NaN.
  const timely = closed.length ? closed.filter(createDesignProblemInTimeCheck(store)).length : 0
  return { Key: closed.length / (problems.length || 1), Value: timely / (closed.length || 1) }
}

/**
 * Turns a share from 0 to 1 into a percentage with two decimals: 7 / 9 becomes 7778 / 100 = 77.78.
 */
const percent = (part: number) => Math.round(part * 10_000) / 100

/**
 * Reads the table through `store` as given, whereas the figures by place read `store.whole`.
 */
export const designProblemsOfBatch = (store: Store, DesignInspectionBatchID: string): Problems =>
  store.table(designProblems).where({ DesignInspectionBatchID }).filter(counts)

/**
 * `int1` is the status and `int2` the number of problems in it. A status without problems gets no
 * row.
 */
export const designProblemCountsByStatus = (problems: Problems): DesignStatusCount[] =>
  [...groupBy(problems, ({ Status }) => Status)].map(([int1, { length: int2 }]) => ({ int1, int2 }))

/**
 * Sorts a copy of the entries by group size. Groups of equal size keep their order in the map,
 * because the sort is stable.
 */
const mostFirst = <Row>(groups: Map<string, Row[]>) =>
  [...groups].sort(([, one], [, other]) => other.length - one.length)

/**
 * Groups by the top item of each problem. A group exists only because of a problem in it, so the
 * division by `rows.length` needs no guard.
 */
export const designProblemCountsByCheckItem = (problems: Problems): DesignCheckItemCount[] =>
  mostFirst(groupBy(problems, (problem) => itemsOf(problem)[0]!)).map(([FirstCheckItemName, rows]) => ({
    FirstCheckItemName,
    ProblemCount: rows.length,
    RectificaRate: rows.filter(isClosed).length / rows.length,
  }))

/**
 * The projects of the user's group, or of one region. Includes projects on which he doesn't work, so that he can
 * compare them.
 */
function placesOf({ store, content, asker }: DesignFigureCall): Readonly<Project>[] {
  const all = store.whole.table(projects).where({ TopOrgID: asker.organisation.TopOrgID })
  return content?.RegionOrgID ? all.filter(({ RegionOrgID }) => RegionOrgID === content.RegionOrgID) : all
}

function isInPeriod({ content }: DesignFigureCall) {
  // A missing limit leaves that side of the period open. A record whose own time can't be read is
  // outside even an open period.
  const start = parseTime(content?.StartTime) ?? -Infinity
  const end = parseTime(content?.EndTime) ?? Infinity
  return (text: string) => {
    const time = parseTime(text)
    // Includes the whole last second: `end` has no milliseconds.
    return time !== null && time >= start && time < end + 1000
  }
}

/** The inspections and problems of these projects that match the request. */
function recordsIn(call: DesignFigureCall, places: readonly Readonly<Project>[]) {
  const projectIds = new Set(places.map(({ ProID }) => ProID))
  const isMeant = isInPeriod(call)
  // These batches aren't yet limited to the period. A problem found within it may belong to an
  // inspection planned earlier, and `typeOf` must still know the type of that one.
  const batches = call.store.whole
    .table(designBatches)
    .all()
    .filter(({ ParentProjectID, IsDeleted }) => projectIds.has(ParentProjectID) && !IsDeleted)
  // The requested item is a path from the top, and a problem matches if its own path starts with
  // it. A request for `A,B` finds problems on `A,B` and `A,B,C`, but not on `A`. Without a path
  // every problem matches.
  const path = call.content?.DesignInspectionCheckItemName?.split(',') ?? []
  return {
    typeOf: new Map(batches.map(({ DesignInspectionBatchID, CheckType }) => [DesignInspectionBatchID, CheckType])),
    inspections: batches.filter(({ PlanDate }) => isMeant(PlanDate)),
    problems: call.store.whole
      .table(designProblems)
      .all()
      .filter(
        (problem) =>
          projectIds.has(problem.ParentProjectID) &&
          counts(problem) &&
          isMeant(problem.CreateTime) &&
          path.every((name, level) => itemsOf(problem)[level] === name),
      ),
  }
}

type Records = ReturnType<typeof recordsIn>

/** Calls `figuresOf` for each region or each project, with the problems and inspections there. */
function perPlace<Row>(
  call: DesignFigureCall,
  key: 'RegionOrgID' | 'ProID',
  figuresOf: (records: Records, place: Readonly<Project>) => Row,
): Row[] {
  const places = placesOf(call)
  const { typeOf, inspections, problems } = recordsIn(call, places)
  // Leads from a project to its group: its region, or the project itself if `key` is `ProID`.
  // Inspections and problems know only their project, so both are grouped through this map.
  const groupOf = new Map(places.map((place) => [place.ProID, place[key]]))
  const inspected = groupBy(inspections, ({ ParentProjectID }) => groupOf.get(ParentProjectID))
  const found = groupBy(problems, ({ ParentProjectID }) => groupOf.get(ParentProjectID))
  // Goes through the places, not the records, so a region or project without any problem still
  // gets its row, with zeros. The first project of a region stands for it and supplies its name.
  return [...groupBy(places, (place) => place[key])].map(([id, [place]]) =>
    figuresOf({ typeOf, inspections: inspected.get(id) ?? [], problems: found.get(id) ?? [] }, place!),
  )
}

const regionOf = ({ RegionOrgID, AreaOrgName }: Readonly<Project>): RegionFields => ({
  RegionOrgID,
  RegionOrgName: AreaOrgName,
})
const projectOf = ({ ProName }: Readonly<Project>) => ({ ParentProjectName: ProName })

const numbersOf = ({ typeOf, inspections, problems }: Records): DesignProblemNumbers & DesignInspectionNumbers => {
  // A problem doesn't hold the type of its inspection, so that comes from its batch. If the batch
  // isn't in `typeOf`, say because it was deleted, the problem is in neither of the two numbers.
  const problemsOf = (type: number) =>
    problems.filter((problem) => typeOf.get(problem.DesignInspectionBatchID!) === type).length
  const inspectionsOf = (type: number) => inspections.filter(({ CheckType }) => CheckType === type).length
  return {
    CheckProblemGroupNumber: problemsOf(GROUP),
    CheckProblemRegionNumber: problemsOf(REGION),
    InspectionGroupNumber: inspectionsOf(GROUP),
    InspectionRegionNumber: inspectionsOf(REGION),
  }
}

/**
 * Takes the check first and the records later, so that one check serves all rows of a table.
 */
const ratesOf =
  (isTimely: (problem: DesignProblem) => boolean) =>
  ({ problems }: Records) => {
    // The two rates have different bases: in time is measured against closed problems, completed
    // against all. With 24 problems, 9 closed and 7 in time, they are 77.78 and 37.5.
    const closed = problems.filter(isClosed)
    return {
      RectificatOnTimeRate: percent(closed.filter(isTimely).length / (closed.length || 1)),
      RectificatCompletedRate: percent(closed.length / (problems.length || 1)),
    }
  }

function placeFigures<Place>(key: 'RegionOrgID' | 'ProID', nameOf: (place: Readonly<Project>) => Place) {
  return {
    rates(call: DesignFigureCall) {
      // Built once per request, and on the whole store, since the rows include projects on which
      // the user doesn't work.
      const rates = ratesOf(createDesignProblemInTimeCheck(call.store.whole))
      return perPlace(call, key, (records, place) => ({ ...nameOf(place), ...rates(records) }))
    },
    numbers: (call: DesignFigureCall) =>
      perPlace(call, key, (records, place) => ({ ...nameOf(place), ...numbersOf(records) })),
  }
}

export const designFiguresByRegion = placeFigures('RegionOrgID', regionOf)
export const designFiguresByProject = placeFigures('ProID', projectOf)

export function calculateDesignInspectionTotals(call: DesignFigureCall): DesignOverview {
  const records = recordsIn(call, placesOf(call))
  // The rate comes from all closed problems together. It isn't the mean of the regions' rates, so
  // a region with many problems weighs more.
  const { RectificatOnTimeRate } = ratesOf(createDesignProblemInTimeCheck(call.store.whole))(records)
  return {
    RectificatOnTimeRate,
    CheckProblemNumber: records.problems.length,
    InspectionNumber: records.inspections.length,
  }
}

/**
 * `CheckProjectNumber` counts projects, not inspections: three inspections of one project in the
 * period add 1.
 */
export const engineeringProblemCountsByRegion = (call: DesignFigureCall): ProjectProblems[] =>
  perPlace(call, 'RegionOrgID', ({ problems, inspections }, place) => ({
    ...regionOf(place),
    EngineeringProblemNumber: problems.filter((problem) => itemsOf(problem)[0] !== DESIGN).length,
    CheckProjectNumber: new Set(inspections.map(({ ParentProjectID }) => ParentProjectID)).size,
  }))

/**
 * Gives two rows per region, one for each type, even if the number is 0. `flat` joins the pairs
 * into one list.
 */
export const designProblemCountsByCheckType = (call: DesignFigureCall): CheckTypeNumber[] =>
  perPlace(call, 'RegionOrgID', (records, place) => {
    const { CheckProblemGroupNumber, CheckProblemRegionNumber } = numbersOf(records)
    return [
      { ...regionOf(place), CheckType: GROUP, Num: CheckProblemGroupNumber },
      { ...regionOf(place), CheckType: REGION, Num: CheckProblemRegionNumber },
    ]
  }).flat()

/**
 * The share of problems for each check item of a level; 0: the top items. A problem found on an item of a higher level
 * counts under that item's name.
 */
export function designCheckItemShares(call: DesignFigureCall, level: number): DesignCategoryShare[] {
  const { problems } = recordsIn(call, placesOf(call))
  const { length: TotalCount } = problems
  // For the path `A,B`, level 0 gives `A` and level 1 gives `B`. Level 2 doesn't exist there, so
  // the last name, `B`, is used and no problem drops out of the total.
  const nameOf = (problem: DesignProblem) => itemsOf(problem)[level] ?? itemsOf(problem).at(-1)!
  // Without problems there are no groups, so the division by `TotalCount` isn't reached with 0.
  return mostFirst(groupBy(problems, nameOf)).map(([ItemName, { length: ProblemCount }]) => ({
    ItemName,
    ProblemCount,
    Proportion: percent(ProblemCount / TotalCount),
    TotalCount,
  }))
}
