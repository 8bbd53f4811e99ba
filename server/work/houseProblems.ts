import { randomUUID } from 'node:crypto'
import { UNFINISHED_PROBLEM_STATUSES } from '../../src/services/checkProblems/actions'
import { problemPlaceText } from '../../src/services/checkProblems/places'
import {
  HOUSE_PROBLEM_STATUS,
  HOUSE_PROBLEM_STEP,
  houseStatusAfterStep,
  isHouseRectifier,
} from '../../src/services/houseProblems/actions'
import type {
  HouseProblemProportion,
  HouseFilter,
  HomeCheckProblemModel,
  HomeProblemTrackingModel,
} from '../../src/services/houseProblems/records'
import { houseStepText } from '../../src/services/houseProblems/states'
import { groupBy } from '../../src/utils/lists'
import { createPeriodFilter, throwRefusal, type SignedCall, timeWithSlashes, State } from '../action'
import { requireProject } from '../company/access'
import { type ChangesRequest, rowsOfLeftProjects, lastDownloadTime } from '../company/changes'
import { filterRows, omitFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { projects } from '../company/records'
import { storageAddress } from '../objectStorage/credentials'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { assignTasks } from './tasks'

export interface StoredHouseProblem extends HomeCheckProblemModel {
  /** Organisations that had to rectify the problem before the present one. */
  formerOrgs?: string[]
}

/**
 * The owner and the supervisor see all problems of their sites, a contractor only those that are assigned to his firm.
 */
export const houseProblems = defineTable<StoredHouseProblem>(
  'homeProblem',
  'HomeCheckProblemID',
  ({ ProID, RectificationOrgID }, viewer) =>
    viewer.worksOn(ProID) && (!viewer.isContractor || RectificationOrgID === viewer.organisationID),
)
export const houseProblemTrackings = defineTable<HomeProblemTrackingModel>('homeTracking', 'HomeProblemTrackingID', {
  by: 'CheckProblemID',
  of: houseProblems,
})

export interface HouseTrackingRequest {
  HomeProblemTrackingModel: { CheckProblemID: string; Content?: string }
  HomeProblemTrackingImgList?: { FileUrl: string }[]
}

/** Placeholder for the storage's address in stored picture addresses. */
export const STORAGE_PLACEHOLDER = 'http://storage/'

/** The row with the storage's real address in its picture addresses. */
const inFull = <Row extends { Pics?: string | null }>({ headers }: SignedCall, row: Row): Row =>
  row.Pics?.includes(STORAGE_PLACEHOLDER)
    ? { ...row, Pics: row.Pics.replaceAll(STORAGE_PLACEHOLDER, storageAddress(headers)) }
    : row

export const createHouseProblemResponse = (call: SignedCall, problem: StoredHouseProblem): HomeCheckProblemModel =>
  omitFields(inFull(call, problem), 'formerOrgs')

const homeSteps = (store: Store, CheckProblemID: string) => store.table(houseProblemTrackings).where({ CheckProblemID })

export const createHouseProblemWithSteps = (
  call: SignedCall,
  problem: StoredHouseProblem,
  steps = homeSteps(call.store, problem.HomeCheckProblemID),
) => ({
  HomeCheckProblemModel: createHouseProblemResponse(call, problem),
  HomeProblemTrackingList: steps.map((step) => ({ HomeProblemTrackingModel: inFull(call, step) })),
})

/**
 * Closes the to-dos for the problem, and gives its rectifier a new one if the problem is open. Customer service gets
 * none: it works in another system.
 */
export function assignHouseProblemTask(
  store: Store,
  problem: StoredHouseProblem,
  time?: number,
  title = '您有新的客服转办问题',
): void {
  const place = store.whole.table(projects).get(problem.ProID)
  const { HomeCheckProblemID: record, ProblemDescription, Status, RectificationID } = problem
  const next = Status === HOUSE_PROBLEM_STATUS.OPEN && RectificationID ? [RectificationID] : []
  const text = [problemPlaceText(problem), ProblemDescription].filter(Boolean).join(' ')
  if (place) assignTasks(store, { module: 15, record, place, text, next, code: 16, title, time })
}

const isDecision = ({ HomeProblemTrackingType }: HomeProblemTrackingModel) =>
  HomeProblemTrackingType !== HOUSE_PROBLEM_STEP.FEEDBACK

/** The refusal for a user whose own step came too late: tells who has acted on the problem, and when. */
function lastEvent(store: Store, CheckProblemID: string): string {
  const steps = homeSteps(store, CheckProblemID)
  const last = steps.findLast(isDecision) ?? steps.at(-1)
  if (!last) return '该问题已被处理'
  return `${last.CreaterName}已于${last.CreateTime.slice(5, 16)}${houseStepText(last.HomeProblemTrackingType) ?? '处理'}`
}

function judged({ store, asker }: SignedCall, id: string, kind: number): StoredHouseProblem {
  const problem =
    store.table(houseProblems).get(id) ?? throwRefusal('该问题已转给其他单位或被删除', State.alreadyHandled)
  const isFeedback = kind === HOUSE_PROBLEM_STEP.FEEDBACK
  const isInTime = isFeedback
    ? UNFINISHED_PROBLEM_STATUSES.includes(problem.Status)
    : problem.Status === HOUSE_PROBLEM_STATUS.OPEN
  if (!isInTime) throwRefusal(lastEvent(store, id), State.alreadyHandled)
  const user = { ID: asker.account.ID, OrgModel: asker.organisation }
  if (!isFeedback && !isHouseRectifier(problem, user)) throwRefusal('只有整改人和整改单位的人员可以处理')
  return problem
}

/** Returns why the changed content of a repeated step is refused; a falsy value if it isn't. */
function eventSince({ store }: SignedCall, id: string, kind: number, stepID: string) {
  if (!store.table(houseProblems).get(id)) return '该问题已转给其他单位'
  const steps = homeSteps(store, id)
  const later = steps.slice(steps.findIndex((step) => step.HomeProblemTrackingID === stepID) + 1)
  return kind !== HOUSE_PROBLEM_STEP.FEEDBACK && later.some(isDecision) && lastEvent(store, id)
}

/** Saves a step on a problem. Users outside the rectifying organisation may only send feedback. */
export function takeHouseProblemStep(call: SignedCall, wish: HouseTrackingRequest, kind: number) {
  const { HomeProblemTrackingModel: model, HomeProblemTrackingImgList: images } = wish
  const {
    store,
    asker: { account, organisation },
  } = call
  const { CheckProblemID } = model
  const fields = { Content: model.Content ?? '', Pics: (images ?? []).map(({ FileUrl }) => FileUrl).join() }
  const id = performOnce(
    createCallForRequestPart(call, wish),
    `home problem step ${CheckProblemID}`,
    () => {
      judged(call, CheckProblemID, kind)
      const Status = houseStatusAfterStep[kind]
      if (Status !== undefined)
        assignHouseProblemTask(store, store.table(houseProblems).update(CheckProblemID, { Status }))
      return store.table(houseProblemTrackings).put({
        ...fields,
        CheckProblemID,
        HomeProblemTrackingID: randomUUID(),
        HomeProblemTrackingType: kind,
        CreateTime: timeWithSlashes(),
        CreaterName: account.UserName,
        CompanyLevelOrgName: organisation.name,
        AccountHeadImg: account.HeadImg,
        isReqSuccess: true,
      }).HomeProblemTrackingID
    },
    {
      describeLaterStep: (stepID, hasChanged) => hasChanged && eventSince(call, CheckProblemID, kind, stepID),
      correct: (stepID) => void store.table(houseProblemTrackings).update(stepID, fields),
    },
  )
  return { HomeProblemTrackingModel: store.table(houseProblemTrackings).get(id)! }
}

/** The problems that match the filter, newest first unless the request gives another order. */
export function listHouseProblems({ content, store }: SignedCall<HouseFilter | null>): StoredHouseProblem[] {
  const {
    Status,
    ContractorsID,
    BuildIDList = [],
    BuildNameList = [],
    CreateStartTime,
    CreateEndTime,
    ProID,
  } = content ?? {}
  const isWanted = createPeriodFilter(CreateStartTime, CreateEndTime)
  const isThere = ({ BuildingID, BuildingName }: StoredHouseProblem) =>
    !(BuildIDList.length || BuildNameList.length) ||
    BuildIDList.includes(BuildingID ?? '') ||
    BuildNameList.includes(BuildingName ?? '')
  const found = filterRows(store.table(houseProblems).all(), {
    Status,
    ContractorsID,
    ProID,
    OrderBy: content?.OrderBy ?? 'CreateTime desc',
  })
  return found.filter((problem) => isThere(problem) && isWanted(problem.CreateTime))
}

/** Counts all problems of the project, also those that the asker may not see. */
export function countHouseProblems(call: SignedCall, ProID: string): HouseProblemProportion {
  requireProject(call, ProID)
  const all = call.store.whole.table(houseProblems).where({ ProID })
  const done = all.filter(({ Status }) => Status === HOUSE_PROBLEM_STATUS.DONE).length
  return { ProblemCount: all.length, Proportion: all.length ? Number(((100 * done) / all.length).toFixed(2)) : 0 }
}

const isOpen = ({ Status }: StoredHouseProblem) => UNFINISHED_PROBLEM_STATUSES.includes(Status)
const namedIn = (content: ChangesRequest, field: string) => new Set(content?.[field] as string[] | undefined)

/** The open problems of the requested projects that have changed or got new steps since the last download. */
export function listChangedHouseProblems(call: SignedCall<ChangesRequest>) {
  const { content, store } = call
  const named = namedIn(content, 'customer_problem')
  const since = lastDownloadTime(content)
  const steps = groupBy(store.whole.table(houseProblemTrackings).all(), ({ CheckProblemID }) => CheckProblemID)
  const changed = new Set([
    ...store
      .table(houseProblems)
      .changedSince(since)
      .map(({ HomeCheckProblemID }) => HomeCheckProblemID),
    ...(since === null
      ? []
      : store.whole
          .table(houseProblemTrackings)
          .changedSince(since)
          .map(({ CheckProblemID }) => CheckProblemID)),
  ])
  return store
    .table(houseProblems)
    .all()
    .filter((problem) => changed.has(problem.HomeCheckProblemID) && named.has(problem.ProID) && isOpen(problem))
    .map((problem) => createHouseProblemWithSteps(call, problem, steps.get(problem.HomeCheckProblemID) ?? []))
}

/**
 * The problems that a phone may delete: they are finished, belong to another organisation now, or the asker's
 * organisation has left their project.
 */
export function listFinishedHouseProblems(call: SignedCall<ChangesRequest>) {
  const {
    content,
    store,
    asker: { organisation },
  } = call
  const named = namedIn(content, 'customer_problem_delete')
  const seen = store.table(houseProblems)
  const finished = store.whole
    .table(houseProblems)
    .changedSince(lastDownloadTime(content))
    .filter((problem) => {
      if (!named.has(problem.ProID)) return false
      if (seen.get(problem.HomeCheckProblemID)) return !isOpen(problem)
      return problem.formerOrgs?.includes(organisation.id)
    })
  return [...finished, ...rowsOfLeftProjects(call, houseProblems, 'ProID')].map(({ HomeCheckProblemID }) => ({
    HomeCheckProblemID,
  }))
}
