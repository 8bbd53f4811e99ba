import { HOUSE_PROBLEM_STEP } from '../../../src/services/houseProblems/actions'
import type { HouseFilter } from '../../../src/services/houseProblems/records'
import { action, createPagedResult, throwRefusal } from '../../action'
import type { ChangesRequest } from '../../company/changes'
import {
  listChangedHouseProblems,
  listFinishedHouseProblems,
  createHouseProblemResponse,
  createHouseProblemWithSteps,
  countHouseProblems,
  houseProblems,
  houseProblemTrackings,
  type HouseTrackingRequest,
  listHouseProblems,
  takeHouseProblemStep,
} from '../../work/houseProblems'

const step = (kind: number) => action<HouseTrackingRequest>((call) => takeHouseProblemStep(call, call.content, kind))

export const Communication = step(HOUSE_PROBLEM_STEP.FEEDBACK)
export const PendingRetest = step(HOUSE_PROBLEM_STEP.REPLY)
export const GoBack = step(HOUSE_PROBLEM_STEP.RETURN)

const page = action<HouseFilter | null>((call) => {
  const { Items, ...place } = createPagedResult(listHouseProblems(call), call.page)
  return { ...place, Items: Items.map((problem) => createHouseProblemResponse(call, problem)) }
})
/** Phones call this action by two names. Both return the same problems. */
export { page as GetAuthHomeCheckProblemPageList, page as GetPageList }

export const HomeCheckProblemProportion = action<{ ProID: string }>((call) =>
  countHouseProblems(call, call.content.ProID),
)

export const GetSingle = action<string>((call) =>
  createHouseProblemWithSteps(
    call,
    call.store.table(houseProblems).get(call.content) ?? throwRefusal('该问题已转给其他单位或被删除'),
  ),
)

/** Marks a reply as delivered to customer service, after the user has asked to send it again. */
export const SycnAgain = action<string>(({ content, store }) => {
  if (!store.table(houseProblemTrackings).get(content)) throwRefusal('该记录已被删除')
  store.table(houseProblemTrackings).update(content, { isReqSuccess: true })
  return true
})

export const SynchronizeAuthHomeCheckProblemList = action<ChangesRequest>(listChangedHouseProblems)
export const SynchronizeMyCompleteCheckProblemList = action<ChangesRequest>(listFinishedHouseProblems)
