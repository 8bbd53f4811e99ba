import { HOUSE_STEP } from '../../../src/services/houseProblems/actions'
import type { HouseFilter } from '../../../src/services/houseProblems/records'
import { action, paged, refuse } from '../../action'
import type { ChangesRequest } from '../../company/changes'
import {
  changedHomeProblems,
  finishedHomeProblems,
  homeAnswer,
  homeBundle,
  homeFigures,
  homeProblems,
  homeTrackings,
  type HomeTrackingWish,
  listedHomeProblems,
  trackHomeProblem,
} from '../../work/houseProblems'

const step = (kind: number) => action<HomeTrackingWish>((call) => trackHomeProblem(call, call.content, kind))

export const Communication = step(HOUSE_STEP.FEEDBACK)
export const PendingRetest = step(HOUSE_STEP.REPLY)
export const GoBack = step(HOUSE_STEP.RETURN)

const page = action<HouseFilter | null>((call) => {
  const { Items, ...place } = paged(listedHomeProblems(call), call.page)
  return { ...place, Items: Items.map((problem) => homeAnswer(call, problem)) }
})
/** The two sides of a project ask under names of their own. */
export { page as GetAuthHomeCheckProblemPageList, page as GetPageList }

export const HomeCheckProblemProportion = action<{ ProID: string }>((call) => homeFigures(call, call.content.ProID))

export const GetSingle = action<string>((call) =>
  homeBundle(call, call.store.table(homeProblems).get(call.content) ?? refuse('该问题已转给其他单位或被删除')),
)

/** Pushes a reply to customer service once more. */
export const SycnAgain = action<string>(({ content, store }) => {
  if (!store.table(homeTrackings).get(content)) refuse('该记录已被删除')
  store.table(homeTrackings).update(content, { isReqSuccess: true })
  return true
})

export const SynchronizeAuthHomeCheckProblemList = action<ChangesRequest>(changedHomeProblems)
export const SynchronizeMyCompleteCheckProblemList = action<ChangesRequest>(finishedHomeProblems)
