import { randomUUID } from 'node:crypto'
import {
  UNFINISHED_PROBLEM_STATUSES,
  PROBLEM_STATUS,
  problemRoleAllowsStep,
  problemStatusAfterStep,
  problemStatusAllowsStep,
  PROBLEM_STEP,
  type ProblemStepKind,
  PROBLEM_TYPE,
} from '../../src/services/checkProblems/actions'
import { problemPlaceText } from '../../src/services/checkProblems/places'
import type {
  CheckBatch,
  CheckProblemModel,
  LocalProblem,
  ProblemTrackingModel,
  RecordImage,
} from '../../src/services/checkProblems/records'
import { ENUMS } from '../../src/config/enums'
import { throwRefusal, type SignedCall, timeWithSlashes, State } from '../action'
import { isInIdList, pickFields, omitFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { organisations, OrgType, projects } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { inspectionBatches, isPersonOfBatch } from './specialInspection'
import { problemTypeOfCheckItem } from './problemTypes'
import { assignTasks, sendMessage, type WorkStep } from './tasks'

export interface CheckProblem extends Partial<CheckProblemModel> {
  CheckProblemID: string
  ProID: string
  Status: number
  CreaterID: string
  images: RecordImage[]
  [field: string]: unknown
}

export interface ProblemTracking extends ProblemTrackingModel {
  images: RecordImage[]
}

export const checkProblems = defineTable<CheckProblem>('checkProblem', 'CheckProblemID', { project: 'ProID' })
export const problemTrackings = defineTable<ProblemTracking>('problemTracking', 'ProblemTrackingID', {
  by: 'CheckProblemID',
  of: checkProblems,
})
export const checkBatches = defineTable<CheckBatch>('checkBatch', 'CheckBatchID', { project: 'ProID' })

export interface ProblemRequest {
  CheckProblemModel: Partial<LocalProblem>
  ImgFileList?: RecordImage[] | null
}

/** Picks the fields that the author of a problem may set. The server sets the others. */
const said = (record: Partial<LocalProblem>) =>
  pickFields(
    record,
    'ProID',
    'ProName',
    'OrgID',
    'ProblemType',
    'IsDirect',
    'CheckBatchID',
    'CheckBatchName',
    'ProjectPicUrl',
    'ProjectPicTagJson',
    'BuildingID',
    'BuildingName',
    'BuildingUnitID',
    'BuildingUnitName',
    'FloorID',
    'FloorName',
    'RoomID',
    'RoomName',
    'ContractorsID',
    'ContractorsName',
    'RectificationID',
    'RectificationName',
    'RectificationOrgID',
    'RetestID',
    'RetestName',
    'RetestOrgID',
    'CcAccountStr',
    'CcAccountNameStr',
    'CheckItemID',
    'CheckItemName',
    'CheckProblemType',
    'ProblemID',
    'ProblemDescription',
    'ProblemLevel',
    'RectificationRequest',
    'ProblemSupplement',
    'RectificationDate',
  )

const author = ({ asker: { account, organisation } }: SignedCall) => ({
  CreaterID: account.ID,
  CreaterName: account.UserName,
  CompanyLevelOrgName: organisation.name,
})

/** Code and title of the message to the person whose turn it is, by the problem's status. */
const turns: Readonly<Record<number, [code: number, title: string]>> = {
  [PROBLEM_STATUS.OPEN]: [1, '您有新的整改问题'],
  [PROBLEM_STATUS.RECTIFIED]: [2, '问题已整改，请复验'],
  [PROBLEM_STATUS.UNASSIGNED]: [3, '问题待指派'],
}

/** The account that is liable for the special inspection in which the problem was found. */
const liableFor = (store: Store, { ProblemType, CheckBatchID }: CheckProblem) =>
  ProblemType === PROBLEM_TYPE.SPECIAL
    ? store.table(inspectionBatches).get(CheckBatchID ?? '')?.PersonLiableID
    : undefined

/** The account that has to act on the problem next. */
export function findPendingPerson(store: Store, problem: CheckProblem): string | undefined {
  switch (problem.Status) {
    case PROBLEM_STATUS.OPEN:
      return problem.RectificationID
    case PROBLEM_STATUS.RECTIFIED:
      return problem.RetestID
    case PROBLEM_STATUS.UNASSIGNED:
      return liableFor(store, problem) || problem.CreaterID
    default:
      return undefined
  }
}

/** The module under which the to-do list shows the problem. */
const moduleOf = ({ ProblemType }: CheckProblem) =>
  ProblemType === PROBLEM_TYPE.SPECIAL ? 14 : ProblemType === PROBLEM_TYPE.EQUIPMENT ? 22 : 1

function describe(store: Store, problem: CheckProblem): Omit<WorkStep, 'next' | 'title' | 'code'> | null {
  const place = store.table(projects).get(problem.ProID)
  const { CheckProblemID: record, ProblemDescription } = problem
  const text = [problemPlaceText(problem), ProblemDescription].filter(Boolean).join(' ')
  return place ? { module: moduleOf(problem), record, place, text } : null
}

export function assignProblemTask(store: Store, problem: CheckProblem, time?: number, title?: string): void {
  const next = findPendingPerson(store, problem)
  const [code, usual] = turns[problem.Status] ?? [0, '']
  const facts = describe(store, problem)
  if (facts) assignTasks(store, { ...facts, next: next ? [next] : [], code, title: title ?? usual, time })
}

/** Sends the text to the problem's author, rectifier and retester, except to the asker. */
function tellOthers(call: SignedCall, problem: CheckProblem, text: string): void {
  const facts = describe(call.store, problem)
  const others = [problem.CreaterID, problem.RectificationID, problem.RetestID].filter(
    (id) => id !== undefined && id !== '' && id !== call.asker.account.ID,
  ) as string[]
  for (const id of facts ? new Set(others) : []) {
    sendMessage(call.store, id, { ...facts!, next: [], code: 4, title: `${call.asker.account.UserName}：${text}` })
  }
}

function note(
  call: SignedCall,
  CheckProblemID: string,
  ProblemTrackingType: ProblemStepKind,
  Content = '',
  images: RecordImage[] = [],
) {
  return call.store.table(problemTrackings).put({
    ProblemTrackingID: randomUUID(),
    CheckProblemID,
    ProblemTrackingType,
    Content,
    ...author(call),
    AccountHeadImg: call.asker.account.HeadImg,
    CreateTime: timeWithSlashes(),
    images,
  })
}

export const findProblemSteps = (store: Store, CheckProblemID: string) =>
  store.table(problemTrackings).where({ CheckProblemID })

const isMessage = ({ ProblemTrackingType }: ProblemTracking) => ProblemTrackingType === PROBLEM_STEP.COMMUNICATE

/** The newest step that isn't a message. */
const lastDecision = (store: Store, id: string) => findProblemSteps(store, id).findLast((step) => !isMessage(step))

/** True if nothing has followed the registration, not even a message. */
export const isProblemWithoutFurtherSteps = (store: Store, id: string) => findProblemSteps(store, id).length === 1

/** `index`: the problem's position in a request with several problems. */
export function createProblem(call: SignedCall, wish: ProblemRequest, index = 0): string {
  const { CheckProblemModel: model, ImgFileList } = wish
  const { store } = call
  const table = store.table(checkProblems)
  const images = ImgFileList ?? []
  const fields = {
    ...said(model),
    CheckProblemType: model.CheckProblemType ?? problemTypeOfCheckItem(store, model.CheckItemID),
    images,
    Status: model.IsDirect === false ? PROBLEM_STATUS.UNASSIGNED : PROBLEM_STATUS.OPEN,
  }
  return performOnce(
    createCallForRequestPart(call, wish, index),
    'problem',
    () => {
      const facts = { ...author(call), CreateTime: timeWithSlashes(), CheckProblemID: randomUUID() }
      const problem = table.put({ ProID: '', ...fields, ...facts })
      note(call, problem.CheckProblemID, PROBLEM_STEP.REGISTER, model.ProblemDescription, images)
      assignProblemTask(store, problem)
      return problem.CheckProblemID
    },
    {
      // A problem can't be corrected once a step has followed. Messages don't count.
      describeLaterStep: (id, hasChanged) =>
        hasChanged && !findProblemSteps(store, id).slice(1).every(isMessage) && lastEvent(store, id),
      correct(id) {
        const [registration] = findProblemSteps(store, id)
        store
          .table(problemTrackings)
          .update(registration!.ProblemTrackingID, { Content: model.ProblemDescription, images })
        assignProblemTask(store, table.update(id, fields))
      },
    },
  )
}

const nameOf = (kind: number) => ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]?.text

/** The message for a user whose step came too late: tells who has acted on which problem, and when. */
function lastEvent(store: Store, id: string): string {
  const last = lastDecision(store, id) ?? findProblemSteps(store, id).at(-1)
  if (!last) return '该问题已被处理'
  const { CreaterName, CreateTime, ProblemTrackingType } = last
  const name = store.table(checkProblems).get(id)?.ProblemDescription?.slice(0, 20) ?? ''
  return `“${name}”：${CreaterName}已于${CreateTime.slice(5, 16)}${nameOf(ProblemTrackingType) ?? '处理'}`
}

/** Returns the problem if the asker may take this step now; otherwise throws. */
function judged({ store, asker }: SignedCall, id: string, kind: ProblemStepKind): CheckProblem {
  const problem = store.table(checkProblems).get(id)
  if (!problem) throwRefusal('该问题已被删除', State.alreadyHandled)
  // The author may close a problem by an agreement before it is rectified.
  if (kind === PROBLEM_STEP.AGREE && problem.Status === PROBLEM_STATUS.OPEN && problem.CreaterID === asker.account.ID)
    return problem
  if (!problemStatusAllowsStep(kind, problem.Status)) throwRefusal(lastEvent(store, id), State.alreadyHandled)
  const actor = { ID: asker.account.ID, OrgModel: asker.organisation }
  if (!problemRoleAllowsStep(kind, problem, actor, liableFor(store, problem))) {
    const wasHanded = lastDecision(store, id)?.ProblemTrackingType === PROBLEM_STEP.TRANSFER
    throwRefusal(
      wasHanded ? lastEvent(store, id) : '您没有此操作的权限',
      wasHanded ? State.alreadyHandled : State.refused,
    )
  }
  return problem
}

export interface ProblemStepRequest {
  CheckProblemID: string
  Content?: string
  images?: RecordImage[]
  /** Fields of the problem that this step changes. */
  changes?: Partial<CheckProblem>
}

/** Describes the newest step if others have acted since the step `stepID`. Messages are never too late for a change. */
function eventSince(
  { store, asker }: SignedCall,
  kind: ProblemStepKind,
  { CheckProblemID: id, changes }: ProblemStepRequest,
  stepID: string,
) {
  const steps = findProblemSteps(store, id)
  const later = steps.slice(steps.findIndex((step) => step.ProblemTrackingID === stepID) + 1)
  const hasFollowed = later.some((step) => step.CreaterID !== asker.account.ID && (changes || !isMessage(step)))
  return kind !== PROBLEM_STEP.COMMUNICATE && hasFollowed && lastEvent(store, id)
}

function tellOf(call: SignedCall, kind: ProblemStepKind, problem: CheckProblem, text: string): void {
  if (kind === PROBLEM_STEP.COMMUNICATE) tellOthers(call, problem, text)
  // Sends messages but no to-do: the person who has to act stays the same.
  else if (kind === PROBLEM_STEP.CHANGE_DEADLINE) tellOthers(call, problem, `整改期限${text}`)
  else assignProblemTask(call.store, problem, undefined, kind === PROBLEM_STEP.DISAGREE ? nameOf(kind) : undefined)
}

/** Throws if the problem's status or the asker's role doesn't allow the step. */
export function takeProblemStep(call: SignedCall, kind: ProblemStepKind, wish: ProblemStepRequest) {
  const { store } = call
  const { CheckProblemID, Content = '', images, changes } = wish
  const id = performOnce(
    call,
    `problem step ${CheckProblemID}`,
    () => {
      const before = judged(call, CheckProblemID, kind)
      const problem = store
        .table(checkProblems)
        .update(CheckProblemID, { ...changes, Status: problemStatusAfterStep(kind) ?? before.Status })
      tellOf(call, kind, problem, Content)
      return note(call, CheckProblemID, kind, Content, images).ProblemTrackingID
    },
    {
      describeLaterStep: (stepID, hasChanged) => hasChanged && eventSince(call, kind, wish, stepID),
      correct(stepID) {
        store.table(problemTrackings).update(stepID, { Content, images: images ?? [] })
        const isLast = lastDecision(store, CheckProblemID)?.ProblemTrackingID === stepID
        if (isLast && changes) tellOf(call, kind, store.table(checkProblems).update(CheckProblemID, changes), Content)
      },
    },
  )
  return createTrackingResponse(store.table(problemTrackings).get(id)!)
}

export const createTrackingResponse = ({ images, ...model }: ProblemTracking) => ({
  ProblemTrackingModel: model,
  ProblemTrackingImgList: images,
})

export const createProblemResponse = (problem: CheckProblem) => ({
  ...omitFields(problem, 'images'),
  ProOrgID: problem.OrgID,
})

/**
 * Whether the asker is the problem's author, rectifier or retester, belongs to the rectifier's or retester's
 * organisation, or works for the owner.
 */
export function hasAskerPartInProblem({ asker, store }: SignedCall, problem: CheckProblem): boolean {
  const { account, organisation } = asker
  const { CreaterID, RectificationID, RetestID, RectificationOrgID, RetestOrgID } = problem
  return (
    [CreaterID, RectificationID, RetestID].includes(account.ID) ||
    [RectificationOrgID, RetestOrgID].includes(organisation.id) ||
    store.table(organisations).get(organisation.id)?.OrgType === OrgType.owner
  )
}

/**
 * Whether the problem comes from a special inspection in which the asker is an inspector or the project manager, or of
 * which he gets a copy.
 */
export function isProblemFromBatchOfAsker(
  { asker, store }: SignedCall,
  { ProblemType, CheckBatchID }: CheckProblem,
): boolean {
  const batch =
    ProblemType === PROBLEM_TYPE.SPECIAL ? store.table(inspectionBatches).get(CheckBatchID ?? '') : undefined
  return batch !== undefined && isPersonOfBatch(batch, asker.account.ID)
}

export const isProblemOpen = ({ Status }: CheckProblem) => UNFINISHED_PROBLEM_STATUSES.includes(Status)
export const isProblemCopiedToAsker = ({ asker }: SignedCall, { CcAccountStr }: CheckProblem) =>
  isInIdList(CcAccountStr, asker.account.ID)
