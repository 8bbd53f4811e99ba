import { randomUUID } from 'node:crypto'
import { ENUMS } from '../../src/config/enums'
import {
  canReleaseDesignProblem,
  DESIGN_INSPECTION_RIGHT,
  DESIGN_PROBLEM_STATUS,
  DESIGN_PROBLEM_STEP,
  designRoleAllowsStep,
  designStatusAfterStep,
  designStatusAllowsStep,
  type DesignStep,
  TRANSFER_LIST_ACTION,
} from '../../src/services/designInspection/actions'
import type {
  DepartmentAccount,
  DesignBatch,
  DesignCheckItem,
  DesignImage,
  DesignPosition,
  DesignProblemBody,
  DesignProblemContent,
  DesignProblemModel,
  DesignTrackingEntry,
  DesignTrackingModel,
  DesignTransfer,
  RemovedImage,
} from '../../src/services/designInspection/records'
import { parseTime, throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { isInIdList, omitFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { projects } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { DAY } from '../times'
import { assignTasks, sendMessage } from './tasks'

export interface DesignProblem extends DesignProblemModel {
  /**
   * Accounts that see the problem even after others have taken over: its author and editors, all former principals and
   * retesters, and people who got a copy.
   */
  people: string[]
}

export interface DesignTracking extends DesignTrackingModel {
  images: DesignImage[]
}

export const designBatches = defineTable<DesignBatch>('designBatch', 'DesignInspectionBatchID', {
  project: 'ParentProjectID',
})
export const designPositions = defineTable<DesignPosition>('designPosition', 'PositionID', {
  by: 'DesignInspectionBatchID',
  of: designBatches,
})
export const departmentAccounts = defineTable<DepartmentAccount>('departmentAccount', 'DepartmentAccountID', {
  by: 'DesignInspectionBatchID',
  of: designBatches,
})
export const designCheckItems = defineTable<DesignCheckItem>('designCheckItem', 'DesignInspectionCheckItemID', 'all')
export const designProblems = defineTable<DesignProblem>(
  'designProblem',
  'DesignInspectionCheckProblemID',
  ({ ParentProjectID, people }, viewer) => viewer.worksOn(ParentProjectID) || people.includes(viewer.accountID),
)
export const designProblemTrackings = defineTable<DesignTracking>(
  'designTracking',
  'DesignInspectionProblemTrackingID',
  {
    by: 'DesignInspectionCheckProblemID',
    of: designProblems,
  },
)

const { OPEN, RECTIFIED, UNASSIGNED, CLOSED, VOID } = DESIGN_PROBLEM_STATUS

const actorOf = ({ asker }: SignedCall) => ({
  ID: asker.account.ID,
  hasRight: (right: string) => asker.hasRight(right),
})

export const findDesignSteps = (store: Store, DesignInspectionCheckProblemID: string) =>
  store.table(designProblemTrackings).where({ DesignInspectionCheckProblemID })

export const createDesignProblemResponse = (problem: DesignProblem): DesignProblemModel => omitFields(problem, 'people')

/** The person whose turn it is, with the code and title of the message to him. */
function turnOf({
  Status,
  PrincipalID,
  RetestID,
}: DesignProblem): [person: string | null, code: number, title: string] {
  if (Status === OPEN) return [PrincipalID, 19, '您有新的设计巡检问题']
  if (Status === RECTIFIED) return [RetestID, 20, '设计巡检问题已整改，请复验']
  return [null, 19, '']
}

export const isDesignTurnOf = (problem: DesignProblem, account: string) => turnOf(problem)[0] === account

const factsOf = (problem: DesignProblem) =>
  ({
    module: 18,
    record: problem.DesignInspectionCheckProblemID,
    text: [problem.Position, problem.ProblemDescription].filter(Boolean).join(' '),
  }) as const

export function assignDesignTask(store: Store, problem: DesignProblem, time?: number, title?: string): void {
  const place = store.whole.table(projects).get(problem.ParentProjectID)
  const [person, code, usual] = turnOf(problem)
  if (place)
    assignTasks(store, { ...factsOf(problem), place, next: person ? [person] : [], code, title: title ?? usual, time })
}

/** Sends the text to the problem's author, principal and retester, except to the asker. */
function tellOthers({ store, asker: { account } }: SignedCall, problem: DesignProblem, text: string): void {
  const place = store.whole.table(projects).get(problem.ParentProjectID)
  const others = new Set([problem.CreaterID, problem.PrincipalID, problem.RetestID])
  for (const id of place ? others : []) {
    if (id && id !== account.ID)
      sendMessage(store, id, { ...factsOf(problem), place: place!, code: 21, title: `${account.UserName}：${text}` })
  }
}

const isKept = (image: DesignImage | RemovedImage) => Boolean(image.DesignInspectionCheckProblemImgID)
const isRemoved = (image: DesignImage | RemovedImage): image is RemovedImage =>
  'IsDeleted' in image && Boolean(image.IsDeleted)

const withIds = (images: readonly DesignImage[], DesignInspectionProblemTrackingID: string) =>
  images.map((image) => ({
    ...image,
    DesignInspectionCheckProblemImgID: randomUUID(),
    DesignInspectionProblemTrackingID,
  }))

function note(
  call: SignedCall,
  id: string,
  kind: DesignStep,
  Content = '',
  images: readonly DesignImage[] = [],
): DesignTracking {
  const { account, organisation } = call.asker
  const DesignInspectionProblemTrackingID = randomUUID()
  return call.store.table(designProblemTrackings).put({
    DesignInspectionProblemTrackingID,
    DesignInspectionCheckProblemID: id,
    ProblemTrackingType: kind,
    Content,
    CreaterID: account.ID,
    CreaterName: account.UserName,
    OrgName: organisation.name,
    CreateTime: timeWithSlashes(),
    images: withIds(images, DesignInspectionProblemTrackingID),
  })
}

const dayOf = (date: string | null) => {
  const time = parseTime(date)
  return time === null ? null : `${timeWithSlashes(time).slice(0, 10)} 00:00:00`
}

/** Picks the fields that users may set. */
const contentOf = (model: DesignProblemContent) => ({
  Position: model.Position,
  PositionID: model.PositionID,
  DesignInspectionCheckItemID: model.DesignInspectionCheckItemID,
  DesignInspectionCheckItemName: model.DesignInspectionCheckItemName,
  RectificationType: model.RectificationType,
  RectificationDate: dayOf(model.RectificationDate),
  ProblemDescription: model.ProblemDescription,
  Solution: model.Solution,
  IsDesignChange: model.IsDesignChange,
  DrawingTime: dayOf(model.DrawingTime),
  ProblemLevelID: model.ProblemLevelID,
  ProblemLevelName: model.ProblemLevelName,
  PrincipalID: model.PrincipalID,
  PrincipalName: model.PrincipalName,
  PrincipalOrgID: model.PrincipalOrgID,
  RetestID: model.RetestID,
  RetestName: model.RetestName,
  RetestOrgID: model.RetestOrgID,
  CcAccountStr: model.CcAccountStr,
  CcAccountNameStr: model.CcAccountNameStr,
})

const peopleIn = ({ PrincipalID, RetestID, CcAccountStr }: DesignProblemContent) =>
  [PrincipalID, RetestID, ...(CcAccountStr ?? '').split(',')].filter((id): id is string => Boolean(id))

const joined = (...people: string[][]) => [...new Set(people.flat())]

export type DesignProblemRequest = DesignProblemBody<DesignImage | RemovedImage>

const imagesIn = ({ BaseInfoModel }: DesignProblemRequest) => BaseInfoModel?.ProblemImagesList ?? []
const coverOf = (images: readonly (DesignImage | RemovedImage)[]) =>
  images.find((image): image is DesignImage => !isRemoved(image))?.FileUrl ?? ''

/**
 * Registers a problem, which then waits for its release. Works for a closed batch, too: the problem may have waited on
 * a phone.
 */
export function createDesignProblem(call: SignedCall, wish: DesignProblemRequest, index = 0): string {
  const { store, asker } = call
  asker.requireRight(DESIGN_INSPECTION_RIGHT.INSPECT)
  const { CheckProblemModel: model } = wish
  const batch =
    store.table(designBatches).get(model.DesignInspectionBatchID ?? '') ?? throwRefusal('该巡检批次已被删除')
  const images = imagesIn(wish) as DesignImage[]
  const fields = { ...contentOf(model), ImgUrl: coverOf(images), people: joined([asker.account.ID], peopleIn(model)) }
  const { DesignInspectionBatchID, DesignInspectionTemplateID, ParentProjectID, ParentProName, ParentProjectOrgID } =
    batch
  const table = store.table(designProblems)
  return performOnce(
    createCallForRequestPart(call, wish, index),
    'design problem',
    () => {
      const { DesignInspectionCheckProblemID: id } = table.put({
        DesignInspectionBatchID,
        DesignInspectionTemplateID,
        ParentProjectID,
        ParentProName,
        ParentProjectOrgID,
        ...fields,
        DesignInspectionCheckProblemID: randomUUID(),
        Status: UNASSIGNED,
        CreaterID: asker.account.ID,
        CreaterName: asker.account.UserName,
        CreateTime: timeWithSlashes(),
      })
      note(call, id, DESIGN_PROBLEM_STEP.CREATE, model.ProblemDescription, images)
      return id
    },
    {
      // A problem can't be corrected once a step has followed. Messages don't count.
      describeLaterStep: (id, hasChanged) =>
        hasChanged && findDesignSteps(store, id).slice(1).some(isDecision) && lastEvent(store, id),
      correct(id) {
        table.update(id, fields)
        const { DesignInspectionProblemTrackingID: creation } = findDesignSteps(store, id)[0]!
        store
          .table(designProblemTrackings)
          .update(creation, { Content: model.ProblemDescription, images: withIds(images, creation) })
      },
    },
  )
}

/** True for every step except a message. */
const isDecision = ({ ProblemTrackingType }: DesignTracking) => ProblemTrackingType !== DESIGN_PROBLEM_STEP.COMMUNICATE

/** The steps that other users have taken after the step `stepID`. Leaves out messages. */
function decisionsAfter({ store, asker }: SignedCall, id: string, stepID: string): DesignTracking[] {
  const steps = findDesignSteps(store, id)
  return steps
    .slice(steps.findIndex((step) => step.DesignInspectionProblemTrackingID === stepID) + 1)
    .filter((step) => isDecision(step) && step.CreaterID !== asker.account.ID)
}

const nameOf = (kind: number) => ENUMS.DsTrackingStatus[kind]?.text

/** The refusal for a user whose own step came too late: tells who has acted on the problem, and when. */
function lastEvent(store: Store, id: string): string {
  const steps = findDesignSteps(store, id)
  const { CreaterName, CreateTime, ProblemTrackingType } = steps.findLast(isDecision) ?? steps.at(-1)!
  const what = nameOf(ProblemTrackingType) ?? '处理'
  return `“${store.table(designProblems).get(id)!.ProblemDescription.slice(0, 20)}”：${CreaterName}已于${CreateTime.slice(5, 16)}${what}`
}

const problemOf = ({ store }: SignedCall, id: string) =>
  store.table(designProblems).get(id) ?? throwRefusal('该问题已被删除')

/** Returns the problem if the asker may take this step now; otherwise throws. */
function judged(call: SignedCall, id: string, kind: number): DesignProblem {
  const problem = problemOf(call, id)
  if (!designStatusAllowsStep(kind, problem.Status)) throwRefusal(lastEvent(call.store, id))
  if (!designRoleAllowsStep(kind, problem, actorOf(call))) {
    const wasHis =
      problem.people.includes(call.asker.account.ID) &&
      problem.Status !== UNASSIGNED &&
      kind !== DESIGN_PROBLEM_STEP.VOID
    throwRefusal(wasHis ? lastEvent(call.store, id) : '您没有此操作的权限')
  }
  return problem
}

/** Returns the problem if the asker may correct or release it now; otherwise throws. */
function judgedByReleaser(call: SignedCall, id: string): DesignProblem {
  call.asker.requireRight(DESIGN_INSPECTION_RIGHT.RELEASE)
  const problem = problemOf(call, id)
  return canReleaseDesignProblem(problem, actorOf(call)) ? problem : throwRefusal(lastEvent(call.store, id))
}

/**
 * Removes the pictures that a form marks as deleted, and adds its new pictures to the step `edit`. In a repeated
 * request, this step already has pictures from the first attempt: only those whose IDs the form contains stay.
 */
function changeImages(
  call: SignedCall,
  id: string,
  edit: string,
  images: readonly (DesignImage | RemovedImage)[],
): void {
  const table = call.store.table(designProblemTrackings)
  const idsOf = (some: typeof images) => new Set(some.map((image) => image.DesignInspectionCheckProblemImgID))
  const [removed, named] = [idsOf(images.filter(isRemoved)), idsOf(images.filter(isKept))]
  const added = images.filter((image) => !isKept(image)) as DesignImage[]
  for (const step of findDesignSteps(call.store, id)) {
    const key = step.DesignInspectionProblemTrackingID
    const own = step.images.filter((image) => !removed.has(image.DesignInspectionCheckProblemImgID))
    if (key === edit) {
      const found = own.filter((image) => named.has(image.DesignInspectionCheckProblemImgID))
      table.update(key, { images: [...found, ...withIds(added, key)] })
    } else if (own.length !== step.images.length) table.update(key, { images: own })
  }
}

export function updateDesignProblem(call: SignedCall, wish: DesignProblemRequest): void {
  const { DesignInspectionCheckProblemID: id, ...model } = wish.CheckProblemModel as DesignProblemModel
  const images = imagesIn(wish)
  function change(edit: string) {
    const { people } = problemOf(call, id)
    call.store.table(designProblems).update(id, {
      ...contentOf(model),
      ImgUrl: coverOf(images),
      people: joined(people, [call.asker.account.ID], peopleIn(model)),
    })
    changeImages(call, id, edit, images)
  }
  performOnce(
    createCallForRequestPart(call, wish),
    `design change ${id}`,
    () => {
      judgedByReleaser(call, id)
      const { DesignInspectionProblemTrackingID: edit } = note(call, id, DESIGN_PROBLEM_STEP.EDIT, '修改了问题')
      change(edit)
      return edit
    },
    {
      describeLaterStep(edit, hasChanged) {
        const isOpen =
          canReleaseDesignProblem(problemOf(call, id), actorOf(call)) && !decisionsAfter(call, id, edit).length
        return hasChanged && !isOpen && lastEvent(call.store, id)
      },
      correct: change,
    },
  )
}

/** Releases all problems, or none if one of them can't be released. */
export function releaseDesignProblems(call: SignedCall, ids: readonly string[]): void {
  for (const id of ids) {
    judgedByReleaser(call, id)
    note(call, id, DESIGN_PROBLEM_STEP.RELEASE, '审核发布')
    assignDesignTask(call.store, call.store.table(designProblems).update(id, { Status: OPEN }))
  }
}

function transferDesignProblem(call: SignedCall, wish: DesignTransfer): void {
  const { DesignInspectionCheckProblemID: id, PrincipalID, PrincipalName, PrincipalOrgID } = wish
  if (!PrincipalID) throwRefusal('请选择主责人')
  const hand = () =>
    assignDesignTask(
      call.store,
      call.store.table(designProblems).update(id, {
        PrincipalID,
        PrincipalName,
        PrincipalOrgID,
        people: joined(problemOf(call, id).people, [PrincipalID]),
      }),
    )
  performOnce(
    createCallForRequestPart(call, wish),
    `design transfer ${id}`,
    () => {
      const before = judged(call, id, TRANSFER_LIST_ACTION).PrincipalName
      const { DesignInspectionProblemTrackingID: edit } = note(
        call,
        id,
        DESIGN_PROBLEM_STEP.EDIT,
        `主责人由${before}变更为${PrincipalName}`,
      )
      hand()
      return { edit, before }
    },
    {
      describeLaterStep: ({ edit }, hasChanged) =>
        hasChanged && decisionsAfter(call, id, edit).length > 0 && lastEvent(call.store, id),
      correct({ edit, before }) {
        call.store.table(designProblemTrackings).update(edit, { Content: `主责人由${before}变更为${PrincipalName}` })
        hand()
      },
    },
  )
}

/** Hands all problems to other principals, or none if one of them can't be handed over. */
export const transferDesignProblems = (call: SignedCall, wishes: readonly DesignTransfer[]): void =>
  wishes.forEach((wish) => transferDesignProblem(call, wish))

export type DesignTrackingRequest = DesignTrackingEntry<DesignImage>

const stepKinds: readonly number[] = [
  DESIGN_PROBLEM_STEP.COMMUNICATE,
  DESIGN_PROBLEM_STEP.REPLY,
  DESIGN_PROBLEM_STEP.AGREE,
  DESIGN_PROBLEM_STEP.DISAGREE,
  DESIGN_PROBLEM_STEP.VOID,
]

export function trackDesignProblem(call: SignedCall, wish: DesignTrackingRequest): string {
  const { store } = call
  const { DesignInspectionCheckProblemID: id, Content } = wish.ProblemTracking
  const kind = Number(wish.ProblemTracking.ProblemTrackingType) as DesignStep
  const images = wish.ProblemImagesList ?? []
  if (!stepKinds.includes(kind)) throwRefusal('未知的跟踪类型')
  if (kind === DESIGN_PROBLEM_STEP.REPLY && !images.length) throwRefusal('必须上传图片')
  return performOnce(
    createCallForRequestPart(call, wish),
    `design step ${id}`,
    () => {
      const { Status } = judged(call, id, kind)
      // A message updates the problem, too: phones only download problems that have changed.
      const problem = store.table(designProblems).update(id, { Status: designStatusAfterStep(kind) ?? Status })
      if (kind === DESIGN_PROBLEM_STEP.COMMUNICATE) tellOthers(call, problem, Content)
      else assignDesignTask(store, problem, undefined, kind === DESIGN_PROBLEM_STEP.DISAGREE ? nameOf(kind) : undefined)
      return note(call, id, kind, Content, images).DesignInspectionProblemTrackingID
    },
    {
      describeLaterStep: (stepID, hasChanged) =>
        hasChanged &&
        kind !== DESIGN_PROBLEM_STEP.COMMUNICATE &&
        decisionsAfter(call, id, stepID).length > 0 &&
        lastEvent(store, id),
      correct: (stepID) =>
        void store.table(designProblemTrackings).update(stepID, { Content, images: withIds(images, stepID) }),
    },
  )
}

const isSettled = ({ Status }: Pick<DesignProblem, 'Status'>) => Status === CLOSED || Status === VOID

/** Whether this person's phone stores the problem. */
export const isDesignProblemOnPhoneOf = (problem: DesignProblem, account: string) =>
  !isSettled(problem) && [problem.PrincipalID, problem.RetestID].includes(account)

export const isDesignProblemCopiedTo = ({ CcAccountStr }: DesignProblem, account: string) =>
  isInIdList(CcAccountStr, account)

/**
 * Returns a function that tells whether a closed problem was settled in time: its last reply came by the end of the
 * deadline's day. Without a deadline it always was.
 */
export function createDesignProblemInTimeCheck(store: Store): (problem: DesignProblem) => boolean {
  const replies = new Map(
    store
      .table(designProblemTrackings)
      .where({ ProblemTrackingType: DESIGN_PROBLEM_STEP.REPLY })
      .map((step) => [step.DesignInspectionCheckProblemID, parseTime(step.CreateTime) ?? 0]),
  )
  return ({ DesignInspectionCheckProblemID: id, RectificationDate }) =>
    (replies.get(id) ?? 0) < (parseTime(RectificationDate) ?? Infinity) + DAY
}
