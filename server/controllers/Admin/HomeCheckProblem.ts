import { HOUSE_STEP } from '../../../src/services/houseProblems/actions'
import type { HouseFilter } from '../../../src/services/houseProblems/records'
import { action, paged, refuse } from '../../action'
import type { ChangesRequest } from '../../company/changes'
import {
  listChangedHouseProblems,
  listFinishedHouseProblems,
  createHouseProblemResponse,
  createHouseProblemWithSteps,
  countHouseProblems,
  houseProblems,
  houseTrackings,
  type HouseTrackingRequest,
  listHouseProblems,
  takeHouseStep,
} from '../../work/houseProblems'

const step = (kind: number) => action<HouseTrackingRequest>((call) => takeHouseStep(call, call.content, kind))

export const Communication = step(HOUSE_STEP.FEEDBACK)
export const PendingRetest = step(HOUSE_STEP.REPLY)
export const GoBack = step(HOUSE_STEP.RETURN)

const page = action<HouseFilter | null>((call) => {
  const { Items, ...place } = paged(listHouseProblems(call), call.page)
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
    call.store.table(houseProblems).get(call.content) ?? refuse('该问题已转给其他单位或被删除'),
  ),
)

/** Marks a reply as delivered to customer service, after the user has asked to send it again. */
export const SycnAgain = action<string>(({ content, store }) => {
  if (!store.table(houseTrackings).get(content)) refuse('该记录已被删除')
  store.table(houseTrackings).update(content, { isReqSuccess: true })
  return true
})

export const SynchronizeAuthHomeCheckProblemList = action<ChangesRequest>(listChangedHouseProblems)
export const SynchronizeMyCompleteCheckProblemList = action<ChangesRequest>(listFinishedHouseProblems)
