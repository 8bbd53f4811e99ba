import { randomUUID } from 'node:crypto'
import type { AcceptanceLogEntry, PointResultWithPhotos } from '../../src/services/processAcceptance/records'
import {
  ACCEPTANCE_STATUS,
  canVoidAcceptance,
  POINT_CHECK_RESULT,
  ACCEPTANCE_LOG_TYPE,
  VOID_ACCEPTANCE_RIGHT,
} from '../../src/services/processAcceptance/rules'
import { throwRefusal, type SignedCall, timeWithSlashes, State } from '../action'
import { projectsOfOrganisation } from '../company/access'
import { type ResendHandling, performOnce, createCallForRequestPart } from '../company/receipts'
import { projects } from '../company/records'
import { processItems } from '../dictionaries/records'
import {
  createAcceptancePeopleRows,
  createAcceptanceLogEntry,
  createAcceptancePointResults,
  type AcceptancePeople,
  readAcceptancePeople,
  checkAcceptancePlaces,
  requirePlacesWithoutAcceptance,
} from './acceptanceContents'
import {
  type AcceptanceRequest,
  type ProcessAcceptance,
  processAcceptances,
  type StoredAcceptanceModel,
} from './processAcceptances'
import { assignTasks, sendMessage } from './tasks'

const MODULE = 2
const MESSAGE = { APPLIED: 5, DECIDED: 6, COPIED: 23, VOID: 56 } as const
const { WAITING, PASSED, REJECTED, VOID } = ACCEPTANCE_STATUS

function placeOf({ store }: SignedCall, ProID: string) {
  const project = store.table(projects).get(ProID)
  return project ?? { TopOrgID: '', ProID, ProName: '' }
}

/**
 * Gives the people in `next` a to-do, and a message to them and to all who get a copy. After a decision or voiding, the
 * applicant and the acceptor get a message, too, except the asker.
 */
function tell(
  call: SignedCall,
  { ProcessAcceptanceModel: model }: ProcessAcceptance,
  next: string[],
  title: string,
  code: number,
) {
  const step = {
    module: MODULE,
    record: model.ProcessAcceptanceID,
    place: placeOf(call, model.ProID),
    next,
    title,
    code,
    text: `${model.ProcessAcceptanceItemName} ${model.PositionStr}`,
  } as const
  assignTasks(call.store, step)
  const copied = model.CcAccountStr.split(',').filter(Boolean)
  for (const id of copied) sendMessage(call.store, id, { ...step, next: [], code: MESSAGE.COPIED })
  const parties = code === MESSAGE.APPLIED ? [] : [model.CreaterID, model.AcceptanceAccountStr]
  for (const id of parties) {
    if (id !== call.asker.account.ID && ![...next, ...copied].includes(id)) sendMessage(call.store, id, step)
  }
}

export function applyForAcceptance(call: SignedCall, wish: AcceptanceRequest, index = 0): string {
  return performOnce(
    createCallForRequestPart(call, wish, index),
    'acceptance',
    () => keepApplication(call, wish, randomUUID(), timeWithSlashes()),
    {
      describeLaterStep: (id, hasChanged) => hasChanged && eventSince(call, id),
      correct: (id) => keepApplication(call, wish, id, stored(call, id).ProcessAcceptanceModel.DeclareTime),
    },
  )
}

function keepApplication(call: SignedCall, wish: AcceptanceRequest, ProcessAcceptanceID: string, time: string): string {
  const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteList: sites = [] } = wish
  if (!model) throwRefusal('缺少验收内容')
  const project = projectsOfOrganisation(call.store, call.asker.organisation).find(({ ProID }) => ProID === model.ProID)
  if (!project) throwRefusal('您不在此项目中')
  const item = call.store.table(processItems).get(model.ProcessAcceptanceItemID) ?? throwRefusal('工序不存在')
  const places = checkAcceptancePlaces(call, project.ProID, sites)
  requirePlacesWithoutAcceptance(
    call,
    { ProID: project.ProID, ProcessAcceptanceID, item: item.ProcessAcceptanceItemID },
    places,
  )
  const people = readAcceptancePeople(call, model)
  const acceptance: ProcessAcceptance = {
    ProcessAcceptanceID,
    ProID: project.ProID,
    ProcessAcceptanceModel: {
      ProcessAcceptanceID,
      ...people,
      ProID: project.ProID,
      ProName: project.ProName,
      ProjectOrgID: project.OrgID,
      ProcessAcceptanceItemID: item.ProcessAcceptanceItemID,
      ProcessAcceptanceItemName: item.ProcessAcceptanceItemName,
      ProfessionID: item.ProfessionID,
      ProfessionName: item.ProfessionName,
      PositionStr: model.PositionStr,
      Schedule: Number(model.Schedule ?? 0),
      IsBasement: Number(model.IsBasement ?? 0),
      AcceptanceNode: 0,
      AcceptanceAreaJson: model.AcceptanceAreaJson ?? '',
      ImgUrl: model.ImgUrl ?? '',
      IsDeleted: false,
      Status: WAITING,
      CreaterID: call.asker.account.ID,
      CreateTime: time,
      DeclareTime: time,
      UpdateTime: time,
      EndTime: null,
    },
    ProcessAcceptanceAaccountList: createAcceptancePeopleRows(ProcessAcceptanceID, people),
    ProcessAcceptanceSiteList: places.map((site) => ({ ...site, ID: randomUUID(), ProcessAcceptanceID })),
    ProcessAcceptanceSiteLog: [createAcceptanceLogEntry(call, ProcessAcceptanceID, ACCEPTANCE_LOG_TYPE.APPLIED, time)],
    ProcessAcceptancePointList: createAcceptancePointResults(
      call,
      ProcessAcceptanceID,
      time,
      wish,
      POINT_CHECK_RESULT.SELF_PASSED,
    ),
  }
  call.store.table(processAcceptances).put(acceptance)
  tell(call, acceptance, [people.AcceptanceAccountStr], '申请验收', MESSAGE.APPLIED)
  return ProcessAcceptanceID
}

/**
 * Describes the newest step if it came after the asker's step at `time`; otherwise null. Without `time`, describes any
 * step after the application.
 */
function eventSince({ store, asker }: SignedCall, id: string, time?: string): string | null {
  const log = store.table(processAcceptances).get(id)!.ProcessAcceptanceSiteLog
  const own = time
    ? log.findLastIndex(({ CreaterID, CreateTime }) => CreaterID === asker.account.ID && CreateTime === time)
    : 0
  const last = log.at(-1)!
  return own < log.length - 1 ? `${last.CreaterName}已于${last.CreateTime.slice(5, 16)}处理该验收` : null
}

/** Replaces the results that the asker entered at `time` by those that he sends now. */
function correctedPoints(
  call: SignedCall,
  { ProcessAcceptanceID: id, ProcessAcceptancePointList }: ProcessAcceptance,
  time: string,
  wish: AcceptanceRequest,
  result: number,
) {
  const others = ProcessAcceptancePointList.filter(
    ({ ProcessAcceptancePointModel: { CreaterID, CreateTime } }) =>
      CreaterID !== call.asker.account.ID || CreateTime !== time,
  )
  return [...others, ...createAcceptancePointResults(call, id, time, wish, result)]
}

type Rest = Partial<Omit<ProcessAcceptance, 'ProcessAcceptanceModel'>> & { ImgUrl?: string }

/**
 * Saves other people for an acceptance, and the fields in `rest`. If the acceptor has changed, he and all who get a
 * copy are notified.
 */
function correctPeople(
  call: SignedCall,
  acceptance: ProcessAcceptance,
  wish: AcceptancePeople,
  { ImgUrl, ...rest }: Rest,
  title: string,
): StoredAcceptanceModel {
  const { ProcessAcceptanceID: id, ProcessAcceptanceModel: model } = acceptance
  const people = readAcceptancePeople(call, wish)
  const changed = call.store.table(processAcceptances).update(id, {
    ...rest,
    ProcessAcceptanceModel: { ...model, ...people, ImgUrl: ImgUrl || model.ImgUrl },
    ProcessAcceptanceAaccountList: createAcceptancePeopleRows(id, people),
  })
  if (people.AcceptanceAccountStr !== model.AcceptanceAccountStr) {
    tell(call, changed, [people.AcceptanceAccountStr], title, MESSAGE.APPLIED)
  }
  return changed.ProcessAcceptanceModel
}

const stored = (call: SignedCall, id: string) => call.store.table(processAcceptances).get(id)!

/** Saves the changes in a renewed application that is sent again because its response was lost. */
function correct(call: SignedCall, id: string, wish: AcceptanceRequest): StoredAcceptanceModel {
  const acceptance = stored(call, id)
  const model = wish.ProcessAcceptanceModel ?? acceptance.ProcessAcceptanceModel
  const { DeclareTime } = acceptance.ProcessAcceptanceModel
  const ProcessAcceptancePointList = correctedPoints(
    call,
    acceptance,
    DeclareTime,
    wish,
    POINT_CHECK_RESULT.SELF_PASSED,
  )
  return correctPeople(call, acceptance, model, { ProcessAcceptancePointList, ImgUrl: model.ImgUrl }, '申请验收')
}

function correctVerdict(call: SignedCall, first: StoredAcceptanceModel, wish: AcceptanceRequest) {
  const ProcessAcceptancePointList = correctedPoints(
    call,
    stored(call, first.ProcessAcceptanceID),
    first.UpdateTime,
    wish,
    resultOf(wish),
  )
  call.store.table(processAcceptances).update(first.ProcessAcceptanceID, { ProcessAcceptancePointList })
}

/** Returns the acceptance. Throws unless it has the status `from` and `who` accepts the asker. */
function acceptanceFor(
  call: SignedCall,
  id: string,
  from: number,
  who: (model: StoredAcceptanceModel) => boolean,
): ProcessAcceptance {
  const acceptance = call.store.table(processAcceptances).get(id) ?? throwRefusal('该验收不存在')
  const { ProcessAcceptanceModel: model } = acceptance
  if (model.Status !== from) throwRefusal('该验收已被处理', State.alreadyHandled)
  if (!who(model)) throwRefusal('您不能处理这条验收')
  return acceptance
}

interface Change {
  model: Partial<StoredAcceptanceModel>
  log: AcceptanceLogEntry
  points?: PointResultWithPhotos[]
  accounts?: ProcessAcceptance['ProcessAcceptanceAaccountList']
}

function store(
  call: SignedCall,
  acceptance: ProcessAcceptance,
  { model, log, points = [], accounts: people }: Change,
): ProcessAcceptance {
  return call.store.table(processAcceptances).update(acceptance.ProcessAcceptanceID, {
    ProcessAcceptanceModel: { ...acceptance.ProcessAcceptanceModel, ...model, UpdateTime: log.CreateTime },
    ProcessAcceptanceSiteLog: [...acceptance.ProcessAcceptanceSiteLog, log],
    ProcessAcceptancePointList: [...acceptance.ProcessAcceptancePointList, ...points],
    ...(people && { ProcessAcceptanceAaccountList: people }),
  })
}

interface Step<Result> extends Pick<ResendHandling<Result>, 'correct'> {
  kind: string
  id: string
  run: () => Result
  modelOf: (result: Result) => StoredAcceptanceModel
}

/** Runs a step. Once another step has followed, refuses a repeated request if its content has changed. */
const step = <Result>(call: SignedCall, { kind, id, run, modelOf, correct: again }: Step<Result>) =>
  performOnce(call, `acceptance ${kind} ${id}`, run, {
    describeLaterStep: (result, hasChanged) => hasChanged && eventSince(call, id, modelOf(result).UpdateTime),
    correct: again,
  })

/** The applicant applies again after a rejection. */
export function reapplyForAcceptance(
  call: SignedCall,
  wish: AcceptanceRequest,
  index = 0,
): { ProcessAcceptanceModel: StoredAcceptanceModel } {
  const { ID = '' } = wish
  const run = () => {
    const acceptance = acceptanceFor(call, ID, REJECTED, ({ CreaterID }) => CreaterID === call.asker.account.ID)
    const { ProcessAcceptanceID: id, ProcessAcceptanceModel: model } = acceptance
    const people = readAcceptancePeople(call, wish.ProcessAcceptanceModel ?? model)
    const time = timeWithSlashes()
    const changed = store(call, acceptance, {
      model: {
        ...people,
        Status: WAITING,
        DeclareTime: time,
        EndTime: null,
        ImgUrl: model.ImgUrl || wish.ProcessAcceptanceModel?.ImgUrl,
      },
      log: createAcceptanceLogEntry(call, id, ACCEPTANCE_LOG_TYPE.APPLIED, time),
      points: createAcceptancePointResults(call, id, time, wish, POINT_CHECK_RESULT.SELF_PASSED),
      accounts: createAcceptancePeopleRows(id, people),
    })
    tell(call, changed, [people.AcceptanceAccountStr], '重新申请验收', MESSAGE.APPLIED)
    return { ProcessAcceptanceModel: changed.ProcessAcceptanceModel }
  }
  return step<ReturnType<typeof run>>(createCallForRequestPart(call, wish, index), {
    kind: 'again',
    id: ID,
    run,
    modelOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel,
    correct: () => ({ ProcessAcceptanceModel: correct(call, ID, wish) }),
  })
}

const resultOf = ({ IsPass }: AcceptanceRequest) => (IsPass ? POINT_CHECK_RESULT.PASSED : POINT_CHECK_RESULT.FAILED)

export function decideAcceptance(call: SignedCall, wish: AcceptanceRequest, index = 0): StoredAcceptanceModel {
  if (typeof wish.IsPass !== 'boolean') throwRefusal('缺少验收结论')
  const { ID = '' } = wish
  const run = () => {
    const acceptance = acceptanceFor(
      call,
      ID,
      WAITING,
      ({ AcceptanceAccountStr }) => AcceptanceAccountStr === call.asker.account.ID,
    )
    const { ProcessAcceptanceID: id, ProcessAcceptanceModel: model } = acceptance
    const time = timeWithSlashes()
    const Status = wish.IsPass ? PASSED : REJECTED
    const changed = store(call, acceptance, {
      model: { Status, EndTime: time },
      log: createAcceptanceLogEntry(call, id, Status, time),
      points: createAcceptancePointResults(call, id, time, wish, resultOf(wish)),
    })
    const title = wish.IsPass ? '验收通过' : '验收不通过'
    tell(call, changed, wish.IsPass ? [] : [model.CreaterID], title, MESSAGE.DECIDED)
    return changed.ProcessAcceptanceModel
  }
  return step(createCallForRequestPart(call, wish, index), {
    kind: wish.IsPass ? 'pass' : 'reject',
    id: ID,
    run,
    modelOf: (model) => model,
    correct: (first) => correctVerdict(call, first, wish),
  })
}

export function voidAcceptance(call: SignedCall, id: string): StoredAcceptanceModel {
  return performOnce(call, `acceptance void ${id}`, () => {
    call.asker.requireRight(VOID_ACCEPTANCE_RIGHT)
    const acceptance = acceptanceFor(call, id, WAITING, (model) => canVoidAcceptance(model, call.asker.account.ID))
    const time = timeWithSlashes()
    const changed = store(call, acceptance, {
      model: { Status: VOID },
      log: createAcceptanceLogEntry(call, id, ACCEPTANCE_LOG_TYPE.VOID, time),
    })
    tell(call, changed, [], '作废', MESSAGE.VOID)
    return changed.ProcessAcceptanceModel
  })
}

const handOverText = (from: string, to: string) => `${from} → ${to}`

/** The acceptor hands the acceptance to another person, or changes who gets a copy. */
export function changeAcceptancePeople(call: SignedCall, wish: AcceptancePeople & { ProcessAcceptanceID: string }) {
  const run = () => {
    const acceptance = acceptanceFor(
      call,
      wish.ProcessAcceptanceID,
      WAITING,
      ({ AcceptanceAccountStr }) => AcceptanceAccountStr === call.asker.account.ID,
    )
    const { ProcessAcceptanceID: id, ProcessAcceptanceModel: model } = acceptance
    const people = readAcceptancePeople(call, wish)
    const log = createAcceptanceLogEntry(
      call,
      id,
      ACCEPTANCE_LOG_TYPE.ACCEPTOR_CHANGED,
      timeWithSlashes(),
      handOverText(model.AcceptanceAccountNameStr, people.AcceptanceAccountNameStr),
    )
    const changed = store(call, acceptance, { model: people, log, accounts: createAcceptancePeopleRows(id, people) })
    tell(call, changed, [people.AcceptanceAccountStr], '更换验收人', MESSAGE.APPLIED)
    return { ProcessAcceptanceModel: changed.ProcessAcceptanceModel, ProcessAcceptanceLogModel: log }
  }
  function correctHandOver(first: ReturnType<typeof run>) {
    const acceptance = stored(call, wish.ProcessAcceptanceID)
    const ProcessAcceptanceModel = correctPeople(call, acceptance, wish, {}, '更换验收人')
    const log = {
      ...first.ProcessAcceptanceLogModel,
      Content: handOverText(call.asker.account.UserName, ProcessAcceptanceModel.AcceptanceAccountNameStr),
    }
    call.store.table(processAcceptances).update(wish.ProcessAcceptanceID, {
      ProcessAcceptanceSiteLog: [...acceptance.ProcessAcceptanceSiteLog.slice(0, -1), log],
    })
    return { ProcessAcceptanceModel, ProcessAcceptanceLogModel: log }
  }
  return step(call, {
    kind: 'hand-over',
    id: wish.ProcessAcceptanceID,
    run,
    correct: correctHandOver,
    modelOf: ({ ProcessAcceptanceModel }) => ProcessAcceptanceModel,
  })
}
