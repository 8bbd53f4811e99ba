/*
 * Records steps on the problems found in homes. `trackHomeProblem` checks the problem's status,
 * may move it to another one, stores the step and answers with the stored row. It runs through
 * `once` with `saveLocalTime`, and for a step that is already known it updates that row instead.
 */
import { randomUUID } from 'node:crypto'
import { refuse, type SignedCall, slashTime, State } from '../action'
import { without } from '../company/lists'
import { once } from '../company/receipts'
import { defineTable } from '../store/table'

export interface HomeProblem {
  HomeCheckProblemID: string
  ProID: string
  Status: number
  [field: string]: unknown
}

export interface HomeTracking {
  HomeProblemTrackingID: string
  HomeCheckProblemID: string
  images: { FileUrl: string }[]
  [field: string]: unknown
}

export const homeProblems = defineTable<HomeProblem>('homeProblem', 'HomeCheckProblemID', { project: 'ProID' })
export const homeTrackings = defineTable<HomeTracking>('homeTracking', 'HomeProblemTrackingID', { by: 'HomeCheckProblemID', of: homeProblems })

export interface HomeTrackingWish {
  /** `CheckProblemID` names the home's problem. */
  HomeProblemTrackingModel: { CheckProblemID: string; saveLocalTime?: string; [field: string]: unknown }
  HomeProblemTrackingImgList?: { FileUrl: string }[]
}

/**
 * `from` lists the statuses in which the step is allowed. Without `status`, the problem keeps the
 * one it has.
 */
export function trackHomeProblem(call: SignedCall, wish: HomeTrackingWish, from: readonly number[], status?: number) {
  const { HomeProblemTrackingModel: model, HomeProblemTrackingImgList = [] } = wish
  const { store, asker } = call
  const HomeCheckProblemID = model.CheckProblemID
  // Missing images become an empty list, so a correction without images clears the earlier ones.
  const fields = { ...without(model, 'pics', 'saveLocalTime'), images: HomeProblemTrackingImgList }
  const id = once(call, 'home problem step', model.saveLocalTime, () => {
    // An unknown problem is refused like one in the wrong status, before anything is written.
    const problem = store.table(homeProblems).get(HomeCheckProblemID)
    if (!problem || !from.includes(problem.Status)) refuse('该问题已被处理', State.alreadyHandled)
    if (status !== undefined) store.table(homeProblems).update(HomeCheckProblemID, { Status: status })
    // `fields` comes first, so the values set here win over those in the request.
    return store.table(homeTrackings).put({
      ...fields, HomeCheckProblemID, HomeProblemTrackingID: randomUUID(), CreaterName: asker.account.UserName,
      CreateTime: slashTime(),
    }).HomeProblemTrackingID
  }, known => { store.table(homeTrackings).update(known, fields) })
  // Reading the row again makes the answer right for new and corrected steps alike.
  const { images, ...HomeProblemTrackingModel } = store.table(homeTrackings).get(id)!
  return { HomeProblemTrackingModel, HomeProblemTrackingImgList: images }
}
