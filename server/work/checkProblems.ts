import { randomUUID } from 'node:crypto'
import { refuse, type SignedCall, slashTime, State } from '../action'
import { without } from '../company/lists'
import { once } from '../company/receipts'
import { organisations } from '../company/records'
import { defineTable } from '../store/table'

export interface Image {
  FileUrl: string
  FileType?: string
  Number?: number
}

export interface CheckProblem {
  CheckProblemID: string
  ProID: string
  Status: number
  CreaterID: string
  RectificationID?: string | null
  RetestID?: string | null
  images: Image[]
  [field: string]: unknown
}

export interface ProblemTracking {
  ProblemTrackingID: string
  CheckProblemID: string
  ProblemTrackingType: number
  images: Image[]
  [field: string]: unknown
}

export interface CheckBatch {
  CheckBatchID: string
  CheckBatchName: string
  ProID: string
  IsClosed: boolean
  [field: string]: unknown
}

export const checkProblems = defineTable<CheckProblem>('checkProblem', 'CheckProblemID')
export const problemTrackings = defineTable<ProblemTracking>('problemTracking', 'ProblemTrackingID')
export const checkBatches = defineTable<CheckBatch>('checkBatch', 'CheckBatchID')

/** Rectification awaited, re-inspection awaited, assignment awaited; whatever else a problem may be, it is done. */
export const openStates: readonly number[] = [1, 2, 3]

export interface ProblemWish {
  CheckProblemModel: { saveLocalTime?: string; [field: string]: unknown }
  ImgFileList?: Image[] | null
}

/** What lies on the phone alone means nothing to others. */
const published = (record: Record<string, unknown>) => without(record, 'pics', 'saveLocalTime', 'missionStatus')

const author = ({ asker: { account, organisation } }: SignedCall) =>
  ({ CreaterID: account.ID, CreaterName: account.UserName, CompanyLevelOrgName: organisation.name })

export function createProblem(call: SignedCall, { CheckProblemModel: model, ImgFileList }: ProblemWish): string {
  const table = call.store.table(checkProblems)
  const fields = { ...published(model), images: ImgFileList ?? [] }
  return once(call, 'problem', model.saveLocalTime, () => table.put({
    ProID: '', Status: 1, ...fields, ...author(call), CreateTime: slashTime(), CheckProblemID: randomUUID(),
  }).CheckProblemID, id => {
    if (openStates.includes(table.get(id)?.Status ?? 0)) table.update(id, fields)
  })
}

export interface TrackingWish {
  ProblemTrackingModel: { CheckProblemID: string; ProblemTrackingType: number; saveLocalTime?: string }
  ProblemTrackingImgList?: Image[]
}

/** A step that its problem's state doesn't allow came too late: somebody else has taken it. */
export function trackProblem(call: SignedCall, wish: TrackingWish, from: readonly number[], status?: number) {
  const { ProblemTrackingModel: model, ProblemTrackingImgList = [] } = wish
  const { store, asker } = call
  const id = once(call, 'problem step', model.saveLocalTime, () => {
    const problem = store.table(checkProblems).get(model.CheckProblemID)
    if (!problem || !from.includes(problem.Status)) refuse('该问题已被处理', State.alreadyHandled)
    if (status !== undefined) store.table(checkProblems).update(model.CheckProblemID, { Status: status })
    return store.table(problemTrackings).put({
      ...published(model) as Omit<typeof model, 'saveLocalTime'>, ...author(call), ProblemTrackingID: randomUUID(),
      AccountHeadImg: asker.account.HeadImg, CreateTime: slashTime(), images: ProblemTrackingImgList,
    }).ProblemTrackingID
  })
  return trackingAnswer(store.table(problemTrackings).get(id)!)
}

export const trackingAnswer = ({ images, ...ProblemTrackingModel }: ProblemTracking) =>
  ({ ProblemTrackingModel, ProblemTrackingImgList: images })

/** Whether the problem concerns the asker: as its author, one of its people, or as somebody of the owner. */
export function concerns({ asker, store }: SignedCall, problem: CheckProblem): boolean {
  const { account, organisation } = asker
  const { CreaterID, RectificationID, RetestID, RectificationOrgID, RetestOrgID } = problem
  return [CreaterID, RectificationID, RetestID].includes(account.ID)
    || [RectificationOrgID, RetestOrgID].includes(organisation.id)
    || store.table(organisations).get(organisation.id)?.OrgType === 3
}
