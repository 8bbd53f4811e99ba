import { DESIGN_INSPECTION_RIGHT } from '../../../src/services/designInspection/actions'
import type { DesignPageFilter } from '../../../src/services/designInspection/lists'
import type { DesignTransfer } from '../../../src/services/designInspection/records'
import { groupBy } from '../../../src/utils/lists'
import { action, createPagedResult, throwRefusal, Reply } from '../../action'
import { type ChangesRequest, lastDownloadTime } from '../../company/changes'
import { filterRows, omitFields } from '../../company/lists'
import { performOnce } from '../../company/receipts'
import {
  closedAndPunctualDesignShares,
  designFiguresAction,
  designProblemCountsByCheckItem,
  designCheckItemShares,
  designProblemsOfBatch,
  designProblemCountsByStatus,
} from '../../figures/designInspections'
import {
  createDesignProblem,
  designBatches,
  designProblems,
  type DesignProblemRequest,
  findDesignSteps,
  designProblemTrackings,
  type DesignTrackingRequest,
  isDesignProblemCopiedTo,
  isDesignProblemOnPhoneOf,
  createDesignProblemResponse,
  releaseDesignProblems,
  trackDesignProblem,
  transferDesignProblems,
  updateDesignProblem,
  isDesignTurnOf,
} from '../../work/designInspections'

export const Create = action<DesignProblemRequest>((call) => createDesignProblem(call, call.content))
export const UpdateProblem = action<DesignProblemRequest>((call) => updateDesignProblem(call, call.content))
export const BatchCreateProblem = action<DesignProblemRequest[]>((call) =>
  call.content.map((wish, place) => createDesignProblem(call, wish, place)),
)
export const BatchCreateTrack = action<DesignTrackingRequest[]>((call) =>
  call.content.map((wish) => trackDesignProblem(call, wish)),
)
export const BatchUpdateProblemToRectifiedProblem = action<string[]>((call) =>
  performOnce(call, 'design release', () => releaseDesignProblems(call, call.content)),
)
export const ReAssignPrincipaler = action<DesignTransfer>((call) => {
  transferDesignProblems(call, [call.content])
  return true
})
export const BathReAssignPrincipaler = action<DesignTransfer[]>((call) => transferDesignProblems(call, call.content))

export const GetDesignInspectionCheckProblemInfos = action<string>(({ content, store }) => {
  const problem = store.table(designProblems).get(content) ?? throwRefusal('该问题已被删除')
  return {
    InspectionBatchName:
      store.whole.table(designBatches).get(problem.DesignInspectionBatchID ?? '')?.InspectionBatchName ?? '',
    CheckProblemModel: createDesignProblemResponse(problem),
    BaseInfoModel: findDesignSteps(store, content).map(({ images, ...ProblemTracking }) => ({
      ProblemTracking,
      ProblemImagesList: images,
    })),
  }
})

interface ProblemFilter extends Record<string, unknown> {
  /** Leaves out the problems in this status. */
  FilterStatus?: number
}

export const List = action<ProblemFilter>(({ content, store }) =>
  filterRows(store.table(designProblems).all(), content)
    .filter(({ Status }) => Status !== content?.FilterStatus)
    .map(createDesignProblemResponse),
)

/**
 * With `StatusList`: the problems of one batch in these statuses. With `Type` 3: problems that are copied to the user.
 * Otherwise: problems that he has handled and that don't wait for him now.
 */
export const GetPage = action<DesignPageFilter>(
  ({
    content,
    store,
    asker: {
      account: { ID },
    },
    page,
  }) => {
    const problems = filterRows(store.table(designProblems).all(), { OrderBy: content.OrderBy })
    if ('StatusList' in content) {
      const { StatusList, DesignInspectionBatchID } = content
      return createPagedResult(
        problems
          .filter(
            (problem) =>
              problem.DesignInspectionBatchID === DesignInspectionBatchID && StatusList.includes(problem.Status),
          )
          .map(createDesignProblemResponse),
        page,
      )
    }
    const handled = new Set(
      store
        .table(designProblemTrackings)
        .where({ CreaterID: ID })
        .map((step) => step.DesignInspectionCheckProblemID),
    )
    const isWanted =
      Number(content.Type) === 3
        ? (problem: (typeof problems)[number]) => isDesignProblemCopiedTo(problem, ID)
        : (problem: (typeof problems)[number]) =>
            handled.has(problem.DesignInspectionCheckProblemID) && !isDesignTurnOf(problem, ID)
    return createPagedResult(problems.filter(isWanted).map(createDesignProblemResponse), page)
  },
)

/**
 * The open problems that the user must rectify or check, if they have changed since his last download, with their
 * steps.
 */
export const SyncCheckProblemInfoList = action<ChangesRequest>(({ content, store, asker: { account } }) => {
  const problems = store
    .table(designProblems)
    .changedSince(lastDownloadTime(content))
    .filter((problem) => isDesignProblemOnPhoneOf(problem, account.ID))
  const steps = groupBy(
    problems.length ? store.whole.table(designProblemTrackings).all() : [],
    (step) => step.DesignInspectionCheckProblemID,
  )
  const trackings = problems.flatMap((problem) => steps.get(problem.DesignInspectionCheckProblemID) ?? [])
  return {
    CheckProblemModelList: problems.map((problem) => omitFields(problem, 'people')),
    ProblemTrackingList: trackings.map((tracking) => omitFields(tracking, 'images')),
    ProblemImagesList: trackings.flatMap(({ images }) => images),
  }
})

/**
 * The ids of changed problems that phones may delete: they are settled, or the user is neither their principal nor
 * their retester.
 */
export const SyncCheckProblemDeleteInfoList = action<ChangesRequest>(({ content, store, asker: { account } }) =>
  store
    .table(designProblems)
    .changedSince(lastDownloadTime(content))
    .filter((problem) => problem.people.includes(account.ID) && !isDesignProblemOnPhoneOf(problem, account.ID))
    .map(({ DesignInspectionCheckProblemID }) => DesignInspectionCheckProblemID),
)

/** Returns the number of problems in each status, and as `Callback` the shares of closed and of punctual problems. */
export const GetStatusGroup = action<{ DesignInspectionBatchID: string }>(({ content, store }) => {
  const problems = designProblemsOfBatch(store, content.DesignInspectionBatchID)
  return new Reply({
    PostContent: designProblemCountsByStatus(problems),
    Callback: closedAndPunctualDesignShares(store, problems),
  })
})

export const GetCheckProblemItemInfoList = action<string>(({ content, store }) =>
  designProblemCountsByCheckItem(designProblemsOfBatch(store, content)),
)

export const GetItemNameProportionList = designFiguresAction(DESIGN_INSPECTION_RIGHT.SHARES, (call) =>
  designCheckItemShares(call, 0),
)
export const GetSecondItemNameProportionList = designFiguresAction(DESIGN_INSPECTION_RIGHT.SHARES, (call) =>
  designCheckItemShares(call, call.content?.DesignInspectionCheckItemName?.split(',').length ?? 1),
)
