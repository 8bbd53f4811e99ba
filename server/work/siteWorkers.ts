/*
 * Keeps the workers of a construction site and their health checks, and answers searches and
 * counts about them. Workers and checks are stored in two tables that are joined by `PRID`.
 * Whether a worker is abnormal and how often he was checked today is not stored with him but
 * worked out from his checks on each read, so adding or correcting a check is enough to change
 * lists and counts. Writes that may be sent twice go through `performOnce`, which hands the IDs
 * from the first run to the correcting callbacks.
 */
import { randomUUID } from 'node:crypto'
import { isFever } from '../../src/services/epidemicPrevention/checks'
import {
  type CheckResult,
  type ContactHistory,
  type HealthCheck,
  type DetectionRecord,
  type PersonnelRecord,
  type RecentTravel,
  WORKER_SEARCH_TYPE,
  PREVENTION_SETTING_IDS,
  type Worker,
  type WorkerCounts,
  type WorkerFilter,
  type WorkerRecord,
  type WorkerRegistration,
  type WorkerSearch,
} from '../../src/services/epidemicPrevention/records'
import { timeWithDashes, throwRefusal, type SignedCall } from '../action'
import { requireProject } from '../company/access'
import { describeForeignEdit, currentEditFields } from '../company/edits'
import { performOnce } from '../company/receipts'
import { settingParameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { startOfDay } from '../times'

/**
 * The travel and contact data lie inside the worker's record, and `readWorker` splits them into
 * separate models again.
 */
export interface StoredWorker extends PersonnelRecord {
  PRID: string
  ProjectID: string
  travel: RecentTravel
  contact: ContactHistory
}

export interface StoredHealthCheck extends DetectionRecord {
  ProjectID: string
}

export const siteWorkers = defineTable<StoredWorker>('siteWorker', 'PRID', { project: 'ProjectID' })
export const healthChecks = defineTable<StoredHealthCheck>('healthCheck', 'DIID', { project: 'ProjectID' })

/**
 * Exists just for workers with at least one check, so `newest` is always set. A worker without
 * checks has no entry in the map.
 */
interface Health {
  newest: StoredHealthCheck
  today: number
}

/** The newest health check and the number of today's checks, by the worker's ID. */
function healthOf(store: Store, wish: Partial<StoredHealthCheck>): Map<string, Health> {
  // Times are compared as text. Both sides come from `timeWithDashes`, and the comparison relies
  // on its texts sorting in the order of time.
  const today = timeWithDashes(startOfDay(Date.now()))
  const healthByWorker = new Map<string, Health>()
  for (const check of store.table(healthChecks).where(wish)) {
    const health = healthByWorker.get(check.PRID)
    // With equal times the check that comes later in the table wins, so two checks stored at the
    // same moment still give the more recent one.
    const newest = health && health.newest.CreateTime > check.CreateTime ? health.newest : check
    healthByWorker.set(check.PRID, { newest, today: (health?.today ?? 0) + (check.CreateTime >= today ? 1 : 0) })
  }
  return healthByWorker
}

/**
 * A worker without any check counts as normal. Discomfort alone makes a check abnormal, even
 * without a fever.
 */
const isAbnormal = (check?: HealthCheck) =>
  check !== undefined && (isFever(check.Temperature) || check.IsDiscomfort === true)
const isFollowed = ({ contact: { IsStay, IsContact } }: StoredWorker) => IsStay === true || IsContact === true

const rowOf = (worker: StoredWorker, health?: Health): Worker => ({
  PRID: worker.PRID,
  Name: worker.Name,
  Mobile: worker.Mobile,
  HeadImg: worker.HeadImg,
  IDCard: worker.IDCard,
  IsRework: worker.IsRework,
  IsFollow: isFollowed(worker),
  IsAbnormal: isAbnormal(health?.newest),
  TodayFrequency: health?.today ?? 0,
})

/**
 * One test for each search type, shared by the list and the counts, so that a number and the list
 * behind it agree. A worker who has not returned is not reported as untested, even if he has no
 * check today.
 */
const tests: Record<number, (row: Worker) => boolean> = {
  [WORKER_SEARCH_TYPE.all]: () => true,
  [WORKER_SEARCH_TYPE.notReturned]: ({ IsRework }) => !IsRework,
  [WORKER_SEARCH_TYPE.untested]: ({ IsRework, TodayFrequency }) => IsRework && !TodayFrequency,
  [WORKER_SEARCH_TYPE.followed]: ({ IsFollow }) => IsFollow,
  [WORKER_SEARCH_TYPE.abnormal]: ({ IsAbnormal }) => IsAbnormal,
}

function workersOf(
  call: SignedCall,
  { ProjectID, SubordinateUnitsID, WorkTypeID }: { ProjectID: string } & WorkerFilter,
): Worker[] {
  // Comes before any data is read, so a refused project yields no rows.
  requireProject(call, ProjectID)
  // Collected once for the whole project, so that the checks are not searched again for each
  // worker.
  const health = healthOf(call.store, { ProjectID })
  return call.store
    .table(siteWorkers)
    .where({ ProjectID })
    .filter((worker) => !SubordinateUnitsID || worker.SubordinateUnitsID === SubordinateUnitsID)
    .filter((worker) => !WorkTypeID || [worker.WorkTypeID, worker.WorkTypeParentID].includes(WorkTypeID))
    .map((worker) => rowOf(worker, health.get(worker.PRID)))
}

/** Sorts by fields and directions, such as "IsAbnormal desc, Name asc". */
function sorted(rows: Worker[], order: string): Worker[] {
  // "IsAbnormal desc, Name asc" becomes [["IsAbnormal", "desc"], ["Name", "asc"]].
  const keys = order.split(',').map((key) => key.trim().split(' ') as [keyof Worker, string])
  const compare = (one: Worker, other: Worker) => {
    // The first key in which the two rows differ decides. Without such a key, as with an empty
    // order, the rows count as equal and the stable sort keeps their order.
    const [field, direction] = keys.find(([name]) => one[name] !== other[name]) ?? []
    if (!field) return 0
    // For "IsAbnormal desc", false against true gives -1 * -1 = 1, so abnormal workers come first.
    // A missing direction sorts upwards.
    return (one[field] < other[field] ? -1 : 1) * (direction === 'desc' ? -1 : 1)
  }
  // Sorts the given array in place. `findWorkers` passes one that `filter` has just made.
  return rows.sort(compare)
}

export function findWorkers(call: SignedCall, { SearchType, SearchContent, OrderBy, ...wish }: WorkerSearch): Worker[] {
  const text = SearchContent?.trim() ?? ''
  // Of the ID card only the last four characters are searched, from their start: for a card ending
  // in 1234, "12" matches and "34" does not.
  const isFound = ({ Name, Mobile, IDCard }: Worker) =>
    Name.includes(text) || Mobile.includes(text) || IDCard.slice(-4).startsWith(text)
  // An unknown search type lists all workers instead of failing.
  const found = workersOf(call, wish).filter(tests[SearchType] ?? tests[WORKER_SEARCH_TYPE.all]!)
  return sorted(text ? found.filter(isFound) : found, OrderBy ?? '')
}

/**
 * The kinds overlap, so the numbers need not add up to the total: a worker can be both followed
 * and abnormal.
 */
export function countWorkers(call: SignedCall, wish: { ProjectID: string } & WorkerFilter): WorkerCounts {
  const rows = workersOf(call, wish)
  const count = (kind: keyof typeof WORKER_SEARCH_TYPE) => rows.filter(tests[WORKER_SEARCH_TYPE[kind]]!).length
  return {
    TotalNumber: rows.length,
    NoReworkNumber: count('notReturned'),
    UndetectedNumber: count('untested'),
    FollowNumber: count('followed'),
    AbnormalNumber: count('abnormal'),
  }
}

export function countWorkersByReturn(
  call: SignedCall,
  { ProjectID, IsRework }: { ProjectID: string; IsRework?: boolean },
): number {
  requireProject(call, ProjectID)
  // Without `IsRework` the condition is left out, and workers of both kinds are counted.
  return call.store.table(siteWorkers).where({ ProjectID, ...(IsRework !== undefined && { IsRework }) }).length
}

const workerAt = ({ store }: SignedCall, PRID?: string) =>
  store.table(siteWorkers).get(PRID ?? '') ?? throwRefusal('该人员不存在')

export function readWorker(call: SignedCall, id: string): WorkerRecord {
  const { travel, contact, ...person } = workerAt(call, id)
  // Narrowed to the checks of this worker, so the map has one entry at most.
  const newest = healthOf(call.store, { PRID: id }).get(id)?.newest
  return {
    PersonnelRecordModel: {
      ...person,
      IsFollow: isFollowed({ travel, contact, ...person }),
      IsAbnormal: isAbnormal(newest),
    },
    RecentTravelModel: travel,
    ContactHistoryModel: contact,
    DetectionInformationModel: newest ?? null,
  }
}

const texts = [
  'Name',
  'Mobile',
  'IDCard',
  'HeadImg',
  'SubordinateUnitsID',
  'SubordinateUnitsName',
  'WorkTypeID',
  'WorkTypeName',
  'WorkTypeParentID',
  'WorkTypeParentName',
  'LocusMapImg',
  'Imgs',
] as const

/** Checks the data of a worker, and picks the fields that users may set. His health follows from his checks. */
function given({ PersonnelRecordModel: person, RecentTravelModel, ContactHistoryModel }: WorkerRegistration) {
  if (!person.Name || !person.Mobile || !person.IDCard) throwRefusal('人员信息不完整')
  // Each text field is always present afterwards, as an empty text if it was not sent. An update
  // therefore clears the fields that the request leaves out.
  const fields = Object.fromEntries(texts.map((field) => [field, String(person[field] ?? '')])) as Record<
    (typeof texts)[number],
    string
  >
  return {
    ...fields,
    IsRework: person.IsRework === true,
    travel: { ...RecentTravelModel },
    contact: { ...ContactHistoryModel },
  }
}

/**
 * The temperature may arrive as text: "36.5" becomes 36.5, while an empty text, a zero or
 * something that is no number becomes null.
 */
const measured = ({ Temperature, IsDiscomfort, Remark }: HealthCheck): HealthCheck => ({
  Temperature: Number(Temperature) || null,
  IsDiscomfort: IsDiscomfort ?? null,
  Remark: Remark ?? '',
})

/**
 * Picks the measured values alone from the request. The ID, the worker, the project and the time
 * are set here, so the request cannot choose them.
 */
const addCheck = (store: Store, { PRID, ProjectID }: StoredWorker, check: HealthCheck) =>
  store
    .table(healthChecks)
    .put({ ...measured(check), DIID: randomUUID(), PRID, ProjectID, CreateTime: timeWithDashes() }).DIID

/** Registers a worker together with his first health check. */
export function registerWorker(call: SignedCall<WorkerRegistration>): void {
  const { store, content } = call
  const { ProID: ProjectID } = requireProject(call, content.ProjectID)
  // Required before anything is stored, so no worker is registered without a first check.
  const check = content.DetectionInformationModel ?? throwRefusal('请输入体温')
  performOnce(
    call,
    'register worker',
    () => {
      const worker = store.table(siteWorkers).put({ ...given(content), PRID: randomUUID(), ProjectID })
      return { PRID: worker.PRID, DIID: addCheck(store, worker, check) }
    },
    {
      describeLaterStep: ({ PRID, DIID }, hasChanged) =>
        hasChanged &&
        (describeForeignEdit(call, store.table(siteWorkers).get(PRID)!) ||
          describeForeignEdit(call, store.table(healthChecks).get(DIID)!)),
      // Changes the worker and the check from the first run. Adding new ones would count the
      // worker twice and raise his number of checks today.
      correct({ PRID, DIID }) {
        store.table(siteWorkers).update(PRID, given(content))
        store.table(healthChecks).update(DIID, measured(check))
      },
    },
  )
}

/** Stores the worker's data, and the health check that comes with it. */
export function updateWorker(call: SignedCall<WorkerRegistration>): void {
  const { store, content } = call
  const worker = workerAt(call, content.PRID)
  store.table(siteWorkers).update(worker.PRID, { ...given(content), ...currentEditFields(call) })
  // Three cases follow: no check leaves the stored ones alone, a check without an ID is added, and
  // a check with an ID is corrected if it belongs to this worker.
  const check = content.DetectionInformationModel
  if (!check) return
  if (!check.DIID) performOnce(call, `update worker ${worker.PRID}`, () => addCheck(store, worker, check))
  else if (store.table(healthChecks).get(check.DIID)?.PRID === worker.PRID)
    store.table(healthChecks).update(check.DIID, measured(check))
  else throwRefusal('该检测记录不存在')
}

export function addHealthCheck(call: SignedCall<HealthCheck & { PRID: string }>): CheckResult {
  const { store, content } = call
  const worker = workerAt(call, content.PRID)
  // A function, because the checks are read once before the new one is stored and again
  // afterwards.
  const health = () => healthOf(store, { PRID: worker.PRID }).get(worker.PRID)
  performOnce(
    call,
    `check worker ${worker.PRID}`,
    () => {
      // A missing setting gives NaN, which like 0 means that there is no limit.
      const limit = Number.parseInt(
        store.table(settingParameters).get(PREVENTION_SETTING_IDS.DAILY_LIMIT)?.Value ?? '',
        10,
      )
      // Tested inside the action, so a repeated request is not refused because of the check it has
      // itself added. With a limit of 3, the third check of a day passes with 2 before it, and the
      // fourth is refused.
      if (limit && (health()?.today ?? 0) >= limit) throwRefusal('已超过今日检测次数记录限数，不允许添加')
      return addCheck(store, worker, content)
    },
    {
      describeLaterStep: (DIID, hasChanged) =>
        hasChanged && describeForeignEdit(call, store.table(healthChecks).get(DIID)!),
      correct: (DIID) => void store.table(healthChecks).update(DIID, measured(content)),
    },
  )
  // Read from the store after the write, so a repeated request gets the same kind of answer as the
  // first one. A check exists by now, so the entry cannot be missing.
  return { Count: health()!.today, IsAbnormal: isAbnormal(health()!.newest) }
}

/**
 * Reversing before the stable sort puts the later stored of two checks with equal times first, in
 * line with the choice of the newest one in `healthOf`.
 */
export const findHealthChecks = ({ store }: SignedCall, PRID: string): StoredHealthCheck[] =>
  store
    .table(healthChecks)
    .where({ PRID })
    .reverse()
    .sort((one, other) => other.CreateTime.localeCompare(one.CreateTime))

export function correctHealthCheck(call: SignedCall<DetectionRecord>): void {
  const { store, content } = call
  const check = store.table(healthChecks).get(content.DIID) ?? throwRefusal('该检测记录不存在')
  // The worker, the project and the creation time stay as they were. A corrected check therefore
  // keeps its place in the order and its day.
  store.table(healthChecks).update(check.DIID, { ...measured(content), ...currentEditFields(call) })
}
