import type { ProblemFilter } from '../../../src/services/checkProblems/lists'
import type { FollowUpFilter } from '../../../src/services/checkProblems/queries'
import { PROBLEM_STEP, type ProblemStepKind } from '../../../src/services/checkProblems/actions'
import type { ProblemAssignment, DeadlineChange, ProblemTransfer } from '../../../src/services/checkProblems/record'
import type { RecordImage } from '../../../src/services/checkProblems/records'
import { groupBy } from '../../../src/utils/lists'
import { action, createPagedResult, throwRefusal, Reply, type SignedCall } from '../../action'
import { type ChangesRequest, changedRowsForUser, rowsOfLeftProjects } from '../../company/changes'
import { pickFields } from '../../company/lists'
import { createCallForRequestPart } from '../../company/receipts'
import {
  countProblemPunctuality,
  problemCountsByPlace,
  doneAndPunctualProblemShares,
  problemCountsBySubmitter,
  problemCountsByContractor,
} from '../../figures/checkProblems'
import { problemCountsByRoom, problemsInPlace } from '../../figures/homeFiles'
import { firmProblemFigureActions, visibleProblemFigureActions } from '../../figures/projectProblems'
import { reportAction } from '../../figures/report'
import { problemCountsByCheckItem, type CheckItemFilter } from '../../figures/views'
import {
  type CheckProblem,
  checkProblems,
  hasAskerPartInProblem,
  createProblem,
  isProblemCopiedToAsker,
  isProblemOpen,
  createProblemResponse,
  problemTrackings,
  type ProblemTracking,
  type ProblemRequest,
  findProblemSteps,
  takeProblemStep,
  createTrackingResponse,
} from '../../work/checkProblems'
import { findFollowedProblems, findVisibleProblemsByFilter, findVisibleProblems } from '../../work/problemLists'

export const right = '800102'

export const BatchCreate = action<ProblemRequest[]>((call) =>
  call.content.map((wish, place) => createProblem(call, wish, place)),
)

interface TrackingWish {
  /** A type of step in this record is ignored: the called action decides the type. */
  ProblemTrackingModel: { CheckProblemID: string; Content?: string }
  ProblemTrackingImgList?: RecordImage[] | null
}

const step = (kind: ProblemStepKind) =>
  action<TrackingWish>((call) => {
    const { ProblemTrackingModel: model, ProblemTrackingImgList } = call.content
    const { CheckProblemID, Content } = model
    return takeProblemStep(call, kind, { CheckProblemID, Content, images: ProblemTrackingImgList ?? [] })
  })

export const Communication = step(PROBLEM_STEP.COMMUNICATE)
export const PendingRetest = step(PROBLEM_STEP.REPLY)
export const SalesItems = step(PROBLEM_STEP.AGREE)
export const NoSalesItems = step(PROBLEM_STEP.DISAGREE)
export const Invalid = step(PROBLEM_STEP.VOID)
export const CloseProblem = step(PROBLEM_STEP.CLOSE)

const firmOf = (wish: Omit<ProblemTransfer, 'CheckProblemID' | 'Content'>) =>
  pickFields(wish, 'ContractorsID', 'ContractorsName', 'RectificationID', 'RectificationName', 'RectificationOrgID')

export const TransferCheckProblem = action<ProblemTransfer>((call) => {
  const { CheckProblemID, Content, RectificationName } = call.content
  return takeProblemStep(call, PROBLEM_STEP.TRANSFER, {
    CheckProblemID,
    changes: firmOf(call.content),
    Content: `转派给${RectificationName}：${Content}`,
  })
})

/** Assigns all problems, or none if one of them can't be assigned. */
export const AssignCCheckProblem = action<ProblemAssignment>((call) => {
  const { CheckProblemIDList, RectificationName, RetestName } = call.content
  const Content = `整改人${RectificationName}，复验人${RetestName}`
  const changes = {
    ...firmOf(call.content),
    ...pickFields(call.content, 'RetestID', 'RetestName', 'RetestOrgID', 'CcAccountStr', 'CcAccountNameStr'),
  }
  return CheckProblemIDList.map((CheckProblemID) =>
    takeProblemStep(createCallForRequestPart(call, changes), PROBLEM_STEP.ASSIGN, {
      CheckProblemID,
      changes,
      Content,
    }),
  )
})

export const UpdateCheckProblemRectificationDate = action<DeadlineChange>((call) => {
  const { CheckProblemID, RectificationDate, Content } = call.content
  const text = `调整为${RectificationDate.slice(0, 10)}${Content ? `：${Content}` : ''}`
  return takeProblemStep(call, PROBLEM_STEP.CHANGE_DEADLINE, {
    CheckProblemID,
    changes: { RectificationDate },
    Content: text,
  })
})

const withPictures = (problem: CheckProblem) => ({
  CheckProblemModel: createProblemResponse(problem),
  ImgFileList: problem.images,
})

function pageWithPictures(call: SignedCall, problems: CheckProblem[]) {
  const { Items, ...place } = createPagedResult(problems, call.page)
  return { ...place, Items: Items.map(withPictures) }
}

const followedPage = action<FollowUpFilter | null>((call) => pageWithPictures(call, findFollowedProblems(call)))
/** Phones call this action by two names. Both return the same problems. */
export { followedPage as GetAuthCheckProblemPageList, followedPage as GetPCCheckProblemPageList }

const problemsOfRoom = action<Parameters<typeof problemsInPlace>[0]['content']>((call) =>
  problemsInPlace(call).map(withPictures),
)
export { problemsOfRoom as GetAuthCheckProblemList, problemsOfRoom as GetPCCheckProblemList }
export const GetProblemRoomList = action(problemCountsByRoom)

/**
 * Returns the number of problems in each status. `Callback`: the share of problems that are done (`Key`), and of those
 * that aren't late (`Value`).
 */
export const GetStatusGroup = action<FollowUpFilter | null>((call) => {
  const problems = findFollowedProblems(call)
  const { done: Key, punctual: Value } = doneAndPunctualProblemShares(call.store, problems)
  const groups = groupBy(problems, ({ Status }) => Status)
  return new Reply({
    PostContent: Array.from(groups, ([int1, rows]) => ({ int1, int2: rows.length })),
    Callback: { Key, Value },
  })
})

export const GetAppAuthPage = action<ProblemFilter | null>((call) => {
  const { Items, ...page } = createPagedResult(findVisibleProblemsByFilter(call), call.page)
  const row = (problem: CheckProblem) => ({
    ...createProblemResponse(problem),
    FirstPicUrl: problem.images[0]?.FileUrl ?? null,
  })
  return { ...page, Items: Items.map(row) }
})
/** The pages of construction machines request their problems under this name. */
export { GetAppAuthPage as GetPage }

export const {
  count: GetCount,
  onTimeRate: GetRectificationOnTimeRate,
  byItem: GetCheckItemGroup,
  byMonth: GetMonSC2,
} = visibleProblemFigureActions
export const {
  count: GetRectificationOrgCount,
  onTimeRate: GetRectificationOrgRectificationOnTimeRate,
  byMonth: GetRectificationOrgMonSC2,
} = firmProblemFigureActions

export const GetOrgCheckItemGroup = action(problemCountsByCheckItem(false))
/** Counts the problems of one project if the request names it, otherwise those for a chart view. */
export const GetRectificationOrgCheckItemGroup = action<(CheckItemFilter & { ProID?: string }) | null>((call) =>
  call.content?.ProID ? firmProblemFigureActions.byItem.run(call) : problemCountsByCheckItem(true)(call),
)

/** All problems of the check batch, special inspection or side station whose id is sent as `CheckBatchID`. */
export const GetList = action<{ CheckBatchID?: string } | null>(({ content, store }) => {
  const { CheckBatchID } = content ?? {}
  const problems = CheckBatchID ? store.table(checkProblems).where({ CheckBatchID }) : []
  return problems.map((problem) => ({ ...createProblemResponse(problem), ImgUrl: problem.images[0]?.FileUrl ?? null }))
})

export const GetSingle = action<string>((call) => {
  const problem = call.store.table(checkProblems).get(call.content) ?? throwRefusal('该问题已被删除')
  return {
    ...withPictures(problem),
    ProblemTrackingList: findProblemSteps(call.store, problem.CheckProblemID).map(createTrackingResponse),
  }
})

/** With 1 as content: problems on which the user has acted. With 2: problems that are copied to him. */
export const GetProblemPage = action<1 | 2>((call) => {
  const { content, store, asker } = call
  const handled = new Set(
    store
      .table(problemTrackings)
      .where({ CreaterID: asker.account.ID })
      .map(({ CheckProblemID }) => CheckProblemID),
  )
  const isWanted = (problem: CheckProblem) =>
    Number(content) === 1 ? handled.has(problem.CheckProblemID) : isProblemCopiedToAsker(call, problem)
  return pageWithPictures(call, findVisibleProblems(call, isWanted))
})

/**
 * The open problems in which the user has a part, with all their steps, if they have changed since his last download or
 * he has joined their project since.
 */
export const SynchronizeAuthCheckProblemList = action<ChangesRequest>((call) => {
  const steps = new Map<string, ProblemTracking[]>()
  for (const row of call.store.table(problemTrackings).all()) {
    const known = steps.get(row.CheckProblemID)
    if (known) known.push(row)
    else steps.set(row.CheckProblemID, [row])
  }
  return changedRowsForUser(call, checkProblems, 'ProID')
    .filter((problem) => !problem.IsDeleted && isProblemOpen(problem) && hasAskerPartInProblem(call, problem))
    .map((problem) => ({
      ...withPictures(problem),
      ProblemTrackingList: (steps.get(problem.CheckProblemID) ?? []).map(createTrackingResponse),
    }))
})

/**
 * The ids of problems that phones may delete: they are finished, the user has no part in them, or his firm has left
 * their project. Only returns changes since the last download.
 */
export const SynchronizeMyCompleteCheckProblemList = action<ChangesRequest>((call) => {
  const done = changedRowsForUser(call, checkProblems, 'ProID').filter(
    (problem) => problem.IsDeleted || !isProblemOpen(problem) || !hasAskerPartInProblem(call, problem),
  )
  return [...done, ...rowsOfLeftProjects(call, checkProblems, 'ProID')].map(({ CheckProblemID }) => ({
    CheckProblemID,
  }))
})

const REPORT_RIGHT = '800705'

const summary = reportAction(REPORT_RIGHT, (call) => {
  const { count, rate, overdue } = countProblemPunctuality(call)
  return { CheckProblemCount: count, OnTimeRate: rate, OverdueCount: overdue }
})
/** The report page calls the first name, the report tab the second one. */
export { summary as GetCheckProblemInfo, summary as GetCheckProblemReportStatistics }

export const GetRegionCheckProblemStatistics = reportAction(REPORT_RIGHT, problemCountsByPlace)
export const GetProCheckProblemStatistics = reportAction(REPORT_RIGHT, problemCountsByContractor)
export const GetProCheckProblemCreaterStatisticsList = reportAction(REPORT_RIGHT, problemCountsBySubmitter)
