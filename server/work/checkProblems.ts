import { randomUUID } from 'node:crypto'
import {
  OPEN_STATUSES,
  PROBLEM_STATUS,
  roleAllows,
  statusAfter,
  statusAllows,
  STEP,
  type StepKind,
  PROBLEM_TYPE,
} from '../../src/services/checkProblems/actions'
import type {
  CheckBatch,
  CheckProblemModel,
  LocalProblem,
  ProblemTrackingModel,
  RecordImage,
} from '../../src/services/checkProblems/records'
import { ENUMS } from '../../src/config/enums'
import { refuse, type SignedCall, slashTime, State } from '../action'
import { isAmong, only, without } from '../company/lists'
import { once, partOf } from '../company/receipts'
import { organisations, OrgType, projects } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { inspectionBatches, isOfBatch } from './specialInspection'
import { typeOfItem } from './problemTypes'
import { handOn, sendMessage, type Step } from './tasks'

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

export interface ProblemWish {
  CheckProblemModel: Partial<LocalProblem>
  ImgFileList?: RecordImage[] | null
}

/** What its author says of a problem. Under any other name somebody could send what only the server knows, to all phones. */
const said = (record: Partial<LocalProblem>) =>
  only(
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

/** The code and title of the message that tells somebody that it is his turn, by status. */
const turns: Readonly<Record<number, [code: number, title: string]>> = {
  [PROBLEM_STATUS.OPEN]: [1, '您有新的整改问题'],
  [PROBLEM_STATUS.RECTIFIED]: [2, '问题已整改，请复查'],
  [PROBLEM_STATUS.UNASSIGNED]: [3, '问题待指派'],
}

/** Who is liable for the batch of a special inspection from which the problem comes. */
const liableFor = (store: Store, { ProblemType, CheckBatchID }: CheckProblem) =>
  ProblemType === PROBLEM_TYPE.SPECIAL
    ? store.table(inspectionBatches).get(CheckBatchID ?? '')?.PersonLiableID
    : undefined

/** Whose turn it is. */
export function pendingPerson(store: Store, problem: CheckProblem): string | undefined {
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

/** The to-do list tells the kinds of inspection apart. */
const moduleOf = ({ ProblemType }: CheckProblem) =>
  ProblemType === PROBLEM_TYPE.SPECIAL ? 14 : ProblemType === PROBLEM_TYPE.EQUIPMENT ? 22 : 1

function describe(store: Store, problem: CheckProblem): Omit<Step, 'next' | 'title' | 'code'> | null {
  const place = store.table(projects).get(problem.ProID)
  const { CheckProblemID: record, BuildingName, FloorName, RoomName, ProblemDescription } = problem
  const text = [BuildingName, FloorName && `${FloorName}层`, RoomName, ProblemDescription].filter(Boolean).join(' ')
  return place ? { module: moduleOf(problem), record, place, text } : null
}

export function handOnProblem(store: Store, problem: CheckProblem, time?: number, title?: string): void {
  const next = pendingPerson(store, problem)
  const [code, usual] = turns[problem.Status] ?? [0, '']
  const facts = describe(store, problem)
  if (facts) handOn(store, { ...facts, next: next ? [next] : [], code, title: title ?? usual, time })
}

/** Everybody else who has a part in the problem hears what was said. */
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
  ProblemTrackingType: StepKind,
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
    CreateTime: slashTime(),
    images,
  })
}

export const stepsOf = (store: Store, CheckProblemID: string) => store.table(problemTrackings).where({ CheckProblemID })

const isMessage = ({ ProblemTrackingType }: ProblemTracking) => ProblemTrackingType === STEP.COMMUNICATE

/** What moved the problem on last, whatever was said since then. */
const lastDecision = (store: Store, id: string) => stepsOf(store, id).findLast((step) => !isMessage(step))

/** Since it was registered. */
export const isUntouched = (store: Store, id: string) => stepsOf(store, id).length === 1

/** `place`: where it stands among those that came together. */
export function createProblem(call: SignedCall, wish: ProblemWish, place = 0): string {
  const { CheckProblemModel: model, ImgFileList } = wish
  const { store } = call
  const table = store.table(checkProblems)
  const images = ImgFileList ?? []
  const fields = {
    ...said(model),
    CheckProblemType: model.CheckProblemType ?? typeOfItem(store, model.CheckItemID),
    images,
    Status: model.IsDirect === false ? PROBLEM_STATUS.UNASSIGNED : PROBLEM_STATUS.OPEN,
  }
  return once(
    partOf(call, wish, model.saveLocalTime, place),
    'problem',
    () => {
      const facts = { ...author(call), CreateTime: slashTime(), CheckProblemID: randomUUID() }
      const problem = table.put({ ProID: '', ...fields, ...facts })
      note(call, problem.CheckProblemID, STEP.REGISTER, model.ProblemDescription, images)
      handOnProblem(store, problem)
      return problem.CheckProblemID
    },
    {
      // It was done to the first version. What was only said hinders nobody.
      since: (id, hasChanged) => hasChanged && !stepsOf(store, id).slice(1).every(isMessage) && lastEvent(store, id),
      correct(id) {
        const [registration] = stepsOf(store, id)
        store
          .table(problemTrackings)
          .update(registration!.ProblemTrackingID, { Content: model.ProblemDescription, images })
        handOnProblem(store, table.update(id, fields))
      },
    },
  )
}

const nameOf = (kind: number) => ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]?.text

/** What the loser of a race is told. It names the problem, which may be one of several. */
function lastEvent(store: Store, id: string): string {
  const last = lastDecision(store, id) ?? stepsOf(store, id).at(-1)
  if (!last) return '该问题已被处理'
  const { CreaterName, CreateTime, ProblemTrackingType } = last
  const name = store.table(checkProblems).get(id)?.ProblemDescription?.slice(0, 20) ?? ''
  return `“${name}”：${CreaterName}已于${CreateTime.slice(5, 16)}${nameOf(ProblemTrackingType) ?? '处理'}`
}

/** The problem, if the asker may do this to it now. */
function judged({ store, asker }: SignedCall, id: string, kind: StepKind): CheckProblem {
  const problem = store.table(checkProblems).get(id)
  if (!problem) refuse('该问题已被删除', State.alreadyHandled)
  // Its author may close it by an agreement before anybody has rectified it.
  if (kind === STEP.AGREE && problem.Status === PROBLEM_STATUS.OPEN && problem.CreaterID === asker.account.ID)
    return problem
  if (!statusAllows(kind, problem.Status)) refuse(lastEvent(store, id), State.alreadyHandled)
  const actor = { ID: asker.account.ID, OrgModel: asker.organisation }
  if (!roleAllows(kind, problem, actor, liableFor(store, problem))) {
    const wasHanded = lastDecision(store, id)?.ProblemTrackingType === STEP.TRANSFER
    refuse(wasHanded ? lastEvent(store, id) : '您没有此操作的权限', wasHanded ? State.alreadyHandled : State.refused)
  }
  return problem
}

export interface StepWish {
  CheckProblemID: string
  Content?: string
  images?: RecordImage[]
  /** What becomes different in the problem itself. */
  changes?: Partial<CheckProblem>
}

/** Who has gone on from a step that comes again: on what it has changed, or undoing it. */
function eventSince(
  { store, asker }: SignedCall,
  kind: StepKind,
  { CheckProblemID: id, changes }: StepWish,
  known: string,
  hasChanged: boolean,
) {
  const steps = stepsOf(store, id)
  const later = steps.slice(steps.findIndex((step) => step.ProblemTrackingID === known) + 1)
  const others = later.filter((step) => step.CreaterID !== asker.account.ID && (changes || !isMessage(step)))
  const problem = store.table(checkProblems).get(id)
  if (kind === STEP.COMMUNICATE || !others.length || !problem) return null
  const effect = { ...changes, Status: statusAfter(kind) ?? problem.Status }
  const isUndone =
    statusAllows(kind, problem.Status) && Object.entries(effect).some(([field, value]) => problem[field] !== value)
  return (hasChanged || isUndone) && lastEvent(store, id)
}

function tellOf(call: SignedCall, kind: StepKind, problem: CheckProblem, text: string): void {
  if (kind === STEP.COMMUNICATE) tellOthers(call, problem, text)
  // It stays the turn of whoever has it, and is no new problem to him.
  else if (kind === STEP.CHANGE_DEADLINE) tellOthers(call, problem, `整改期限${text}`)
  else handOnProblem(call.store, problem, undefined, kind === STEP.DISAGREE ? nameOf(kind) : undefined)
}

/** A step that comes too late is refused, and its author hears who was faster. */
export function takeStep(call: SignedCall, kind: StepKind, wish: StepWish) {
  const { store } = call
  const { CheckProblemID, Content = '', images, changes } = wish
  const id = once(
    call,
    `problem step ${CheckProblemID}`,
    () => {
      const before = judged(call, CheckProblemID, kind)
      const problem = store
        .table(checkProblems)
        .update(CheckProblemID, { ...changes, Status: statusAfter(kind) ?? before.Status })
      tellOf(call, kind, problem, Content)
      return note(call, CheckProblemID, kind, Content, images).ProblemTrackingID
    },
    {
      since: (known, hasChanged) => eventSince(call, kind, wish, known, hasChanged),
      correct(known) {
        store.table(problemTrackings).update(known, { Content, images: images ?? [] })
        const isLast = lastDecision(store, CheckProblemID)?.ProblemTrackingID === known
        if (isLast && changes) tellOf(call, kind, store.table(checkProblems).update(CheckProblemID, changes), Content)
      },
    },
  )
  return trackingAnswer(store.table(problemTrackings).get(id)!)
}

export const trackingAnswer = ({ images, ...model }: ProblemTracking) => ({
  ProblemTrackingModel: model,
  ProblemTrackingImgList: images,
})

export const problemAnswer = (problem: CheckProblem) => ({ ...without(problem, 'images'), ProOrgID: problem.OrgID })

/** Whether the problem concerns the asker: as its author, one of its people, or as somebody of the owner. */
export function concerns({ asker, store }: SignedCall, problem: CheckProblem): boolean {
  const { account, organisation } = asker
  const { CreaterID, RectificationID, RetestID, RectificationOrgID, RetestOrgID } = problem
  return (
    [CreaterID, RectificationID, RetestID].includes(account.ID) ||
    [RectificationOrgID, RetestOrgID].includes(organisation.id) ||
    store.table(organisations).get(organisation.id)?.OrgType === OrgType.owner
  )
}

/** A batch's own people see all that was found in it. */
export function isOfOwnBatch({ asker, store }: SignedCall, { ProblemType, CheckBatchID }: CheckProblem): boolean {
  const batch =
    ProblemType === PROBLEM_TYPE.SPECIAL ? store.table(inspectionBatches).get(CheckBatchID ?? '') : undefined
  return batch !== undefined && isOfBatch(batch, asker.account.ID)
}

export const isOpen = ({ Status }: CheckProblem) => OPEN_STATUSES.includes(Status)
export const isCopied = ({ asker }: SignedCall, { CcAccountStr }: CheckProblem) =>
  isAmong(CcAccountStr, asker.account.ID)
