import { randomUUID } from 'node:crypto'
import { measuredValuesProgress, judgedItemsProgress } from '../../../src/services/stationManagement/progress'
import {
  type ConstructionEntry,
  CHECKS_FINISHED,
  type MeasuredValue,
  type CheckProgress,
  STATION_STATUS,
  type StationProblem,
  type SupervisorLog,
} from '../../../src/services/stationManagement/records'
import { timeWithDashes, throwRefusal, type SignedCall } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { omitFields } from '../../company/lists'
import { performOnce } from '../../company/receipts'
import { accounts, buildings, memberships } from '../../company/records'
import { stationCheckItems, stationTargets, stationTypes } from '../../dictionaries/stationTypes'
import type { Store } from '../../store/store'
import { defineTable } from '../../store/table'
import {
  type CheckProblem,
  checkProblems,
  createProblem,
  isProblemOpen,
  isProblemWithoutFurtherSteps,
} from '../checkProblems'
import {
  type StampedChange,
  isChangedByOthers,
  mergeFields,
  mergeRows,
  withoutRemovedRows,
  type ChangeStamp,
  type Stamped,
} from './merging'
import { PROBLEM_TYPE } from '../../../src/services/checkProblems/actions'

const placeFields = [
  'BuildingID',
  'BuildingName',
  'BuildingUnitID',
  'BuildingUnitName',
  'UnitName',
  'FloorID',
  'FloorName',
  'RoomID',
  'RoomName',
  'position',
  'ProjectPicUrl',
  'ProjectPicTagJson',
] as const
const endFields = ['Status', 'IsCompleted', 'CompleteTime', 'HandoverID', 'HandoverName', 'Remark'] as const

type Place = Pick<SupervisorLog, (typeof placeFields)[number]>
type End = Pick<SupervisorLog, (typeof endFields)[number]>
type Facts = Omit<SupervisorLog, keyof Place | keyof End | 'CheckProblemDescription' | 'Version' | 'SupervisorLogID'>

export interface StoredStation {
  SupervisorLogID: string
  ProjectID: string
  /** Grows by 1 with every change. */
  Version: number
  facts: Facts
  place: Stamped<Place>
  end: Stamped<End>
  entries: Stamped<ConstructionEntry>[]
  values: Stamped<MeasuredValue>[]
  /** The problems of the last change that contained any: their IDs, by the phone's key for each problem. */
  raised?: { Key: string; problems: Record<string, string> }
  /** The account that started the station record, and all to which it was handed over. */
  people: string[]
}

export const stationRecords = defineTable<StoredStation>('watch', 'SupervisorLogID', { project: 'ProjectID' })

export interface StationRequest {
  SupervisorLog: SupervisorLog
  ConstructionList?: ConstructionEntry[] | null
  CheckDataList?: MeasuredValue[] | null
  CheckProblemList?: { CheckProblemModel: StationProblem }[] | null
}

const pick = <Field extends keyof SupervisorLog>(log: SupervisorLog, fields: readonly Field[]) =>
  Object.fromEntries(fields.map((field) => [field, log[field] ?? null])) as Pick<SupervisorLog, Field>

function placeOf({ store }: SignedCall, log: SupervisorLog): Place {
  const building = store.table(buildings).get(log.BuildingID ?? '')
  if (building?.ProjectID !== log.ProjectID) throwRefusal('旁站部位不在此项目中')
  return pick(log, placeFields)
}

/** How the sender's work on a station record ends: it is completed, or handed over to another user. */
function endOf({ store, asker }: SignedCall, log: SupervisorLog): End {
  const { Remark } = pick(log, endFields)
  if (log.IsCompleted) {
    const CompleteTime = log.CompleteTime || throwRefusal('请填写完成时间')
    return {
      Status: STATION_STATUS.COMPLETED,
      IsCompleted: 1,
      CompleteTime,
      HandoverID: null,
      HandoverName: null,
      Remark,
    }
  }
  const HandoverID = log.HandoverID || throwRefusal('请选择交接人')
  const { TopOrgID } = asker.organisation
  const isKnown = store.whole.table(memberships).where({ AccountID: HandoverID, TopOrgID }).length > 0
  const HandoverName =
    (isKnown && store.whole.table(accounts).get(HandoverID)?.UserName) || throwRefusal('交接人不存在')
  return { Status: STATION_STATUS.HANDED_OVER, IsCompleted: 0, CompleteTime: null, HandoverID, HandoverName, Remark }
}

const entryFields = [
  'SupervisorTypeCheckItemID',
  'SupervisorTypeID',
  'SupervisorTypeName',
  'CheckStage',
  'CheckItemName',
  'CheckDescription',
  'IsUploadImg',
  'IsComplete',
  'ConstructionDescription',
  'CreateTime',
  'Attachment',
  'SupervisorLogConstructionID',
] as const satisfies readonly (keyof ConstructionEntry)[]

const valueFields = [
  'SupervisorTypeTargetID',
  'SupervisorTypeCheckItemID',
  'CheckItemName',
  'SupervisorTypeID',
  'SupervisorTypeName',
  'TargetName',
  'TargetUnit',
  'TargetValue',
  'ObjIndex',
  'SupervisorLogCheckDataID',
] as const satisfies readonly (keyof MeasuredValue)[]

/** Keeps only these fields. All others are only used on the sender's phone. */
const published = <Row extends object>(row: Row, fields: readonly (keyof Row)[]) =>
  Object.fromEntries(fields.map((field) => [field, row[field] ?? null])) as unknown as Row

/**
 * True if the sender can't remove this row, since another user has completed the station record meanwhile. False for a
 * row that the same request has saved.
 */
const isSettled = ({ end }: StoredStation, { stamp }: Stamped<object>, change: StampedChange) =>
  end.Status === STATION_STATUS.COMPLETED && isChangedByOthers(end.stamp, change) && stamp.Key !== change.stamp.Key

function mergeEntries(call: SignedCall, watch: StoredStation, wish: StationRequest, change: StampedChange) {
  const { SupervisorLogID, entries } = watch
  const { ID: CreaterID, UserName: CreaterName } = call.asker.account
  const sent = (wish.ConstructionList ?? []).map((entry) => ({
    ...published(entry, entryFields),
    SupervisorLogID,
    CreaterID,
    CreaterName,
    ImgList: null,
  }))
  return mergeRows<ConstructionEntry>(entries, sent, change, {
    idOf: (entry) => entry.SupervisorLogConstructionID,
    withId: (entry, SupervisorLogConstructionID) => ({ ...entry, SupervisorLogConstructionID }),
    newId: randomUUID,
    isSame: (one, other) =>
      one.SupervisorTypeCheckItemID === other.SupervisorTypeCheckItemID && one.CreateTime === other.CreateTime,
    valueOf: () => null,
    mayRemove: (entry) => entry.CreaterID === CreaterID && !isSettled(watch, entry, change),
  })
}

const mergeValues = (watch: StoredStation, wish: StationRequest, change: StampedChange) =>
  mergeRows<MeasuredValue>(
    watch.values,
    (wish.CheckDataList ?? []).map((value) => ({
      ...published(value, valueFields),
      SupervisorLogID: watch.SupervisorLogID,
    })),
    change,
    {
      idOf: (value) => value.SupervisorLogCheckDataID,
      withId: (value, SupervisorLogCheckDataID) => ({ ...value, SupervisorLogCheckDataID }),
      newId: randomUUID,
      isSame: (one, other) =>
        one.SupervisorTypeTargetID === other.SupervisorTypeTargetID && one.ObjIndex === other.ObjIndex,
      valueOf: (value) => value.TargetValue,
      mayRemove: (value) => !isSettled(watch, value, change),
    },
  )

/**
 * The progress texts of a station record. Uses the phone's text, or counts anew if the stored rows differ from the
 * phone's rows.
 */
function progressOf(
  store: Store,
  { entries, values, facts }: StoredStation,
  { SupervisorLog: sent, ConstructionList, CheckDataList }: StationRequest,
  made: StampedChange,
): Pick<Facts, 'ConstructionDescription' | 'CheckDataDescription'> {
  const { SupervisorTypeID } = facts
  const items = store.table(stationCheckItems).where({ SupervisorTypeID: SupervisorTypeID ?? '' })
  const [judged, measured] = [withoutRemovedRows(entries), withoutRemovedRows(values)]
  const ids = new Set(items.map((item) => item.SupervisorTypeCheckItemID))
  const filled = new Set(measured.map((value) => value.SupervisorTypeTargetID))
  const missing = store
    .table(stationTargets)
    .all()
    .filter((target) => ids.has(target.SupervisorTypeCheckItemID) && !filled.has(target.SupervisorTypeTargetID)).length
  const isAsSent = (rows: readonly Stamped<unknown>[], list?: readonly unknown[] | null) =>
    !rows.some(({ stamp }) => isChangedByOthers(stamp, made)) &&
    rows.filter(({ isGone }) => !isGone).length === (list ?? []).length
  return {
    ConstructionDescription: isAsSent(entries, ConstructionList)
      ? (sent.ConstructionDescription ?? null)
      : judgedItemsProgress(judged, items.length),
    CheckDataDescription: isAsSent(values, CheckDataList)
      ? (sent.CheckDataDescription ?? null)
      : measuredValuesProgress(measured, measured.length + missing),
  }
}

/**
 * Returns the keys under which the problems of a request are stored. In a repeated request, a new problem can get the
 * key of a problem that only the first attempt contained, and then replaces that problem.
 */
function keysOf(store: Store, { raised }: StoredStation, Key: string, sent: readonly string[]): string[] {
  const known = Object.entries(raised?.Key === Key ? raised.problems : {})
  const free = known
    .filter(([key, id]) => !sent.includes(key) && isProblemWithoutFurtherSteps(store, id))
    .map(([key]) => key)
  return sent.map((key) => (known.some(([each]) => each === key) ? key : (free.shift() ?? key)))
}

/**
 * Creates check problems from the problems that a station record contains. One without a contractor or rectifier still
 * has to be assigned.
 */
function raiseProblems(call: SignedCall, watch: StoredStation, wish: StationRequest, { Key }: ChangeStamp) {
  const {
    SupervisorLogID,
    facts: { ProjectID, ProjectName },
  } = watch
  const sent = (wish.CheckProblemList ?? []).map(({ CheckProblemModel }) => CheckProblemModel)
  if (!sent.length) return
  const keys = keysOf(
    call.store,
    watch,
    Key,
    sent.map(({ saveLocalTime }) => saveLocalTime),
  )
  const before = watch.raised?.Key === Key ? watch.raised.problems : {}
  const ids = sent.map((problem, place) => {
    const known = before[keys[place]!]
    if (known && !isProblemWithoutFurtherSteps(call.store, known)) return known
    const marks = problem.ProjectPicTagJson
    const isComplete = Boolean(problem.ContractorsID && problem.RectificationID)
    return createProblem(call, {
      CheckProblemModel: {
        ...(omitFields(problem, 'position') as object),
        ProID: ProjectID!,
        ProName: ProjectName!,
        CheckBatchID: SupervisorLogID,
        ProjectPicTagJson: typeof marks === 'string' ? marks : JSON.stringify(marks ?? []),
        IsDirect: isComplete,
        saveLocalTime: `${SupervisorLogID} ${keys[place]}`,
      },
    })
  })
  const problems = { ...before, ...Object.fromEntries(ids.map((id, place) => [keys[place]!, id])) }
  call.store.table(stationRecords).update(SupervisorLogID, { raised: { Key, problems } })
}

export const findStationProblems = (store: Store, SupervisorLogID: string): Readonly<CheckProblem>[] =>
  SupervisorLogID ? store.table(checkProblems).where({ CheckBatchID: SupervisorLogID }) : []

/** The place without the fields that only station records have. */
export const pickStationPlace = (place: Stamped<Place>) => omitFields(place, 'position', 'stamp')

/** Gives all problems of a station record the place of the record. */
function moveProblems(store: Store, { SupervisorLogID, place }: StoredStation) {
  const fields = {
    ...pickStationPlace(place),
    ProjectPicTagJson: place.ProjectPicTagJson ?? '[]',
  } as Partial<CheckProblem>
  for (const { CheckProblemID } of findStationProblems(store, SupervisorLogID))
    store.table(checkProblems).update(CheckProblemID, fields)
}

function change(call: SignedCall, known: StoredStation, wish: StationRequest): StoredStation {
  const Version = known.Version + 1
  const made: StampedChange = {
    base: wish.SupervisorLog.Version ?? 1,
    stamp: { Version, Key: String(call.resendKey ?? randomUUID()) },
  }
  const log = { ...wish.SupervisorLog, ProjectID: known.ProjectID }
  const end = mergeFields(known.end, endOf(call, log), made)
  const merged: StoredStation = {
    ...known,
    Version,
    place: mergeFields(known.place, placeOf(call, log), made),
    end,
    entries: mergeEntries(call, known, wish, made),
    values: mergeValues(known, wish, made),
    people: [...new Set([...known.people, ...(end.HandoverID ? [end.HandoverID] : [])])],
  }
  const watch = call.store
    .table(stationRecords)
    .put({ ...merged, facts: { ...merged.facts, ...progressOf(call.store, merged, wish, made) } })
  if (watch.place !== known.place) moveProblems(call.store, watch)
  raiseProblems(call, watch, wish, made.stamp)
  return watch
}

const isVoid = ({ end }: StoredStation) => end.Status === STATION_STATUS.VOID

const voidSince = (call: SignedCall) => (id: string, hasChanged: boolean) =>
  hasChanged && isVoid(call.store.table(stationRecords).get(id)!) && '该旁站记录已作废'

/**
 * The fields of a new station record. Throws if the asker has no part in the project, or the type or the start time is
 * missing.
 */
function factsOf({ store, asker: { account, organisation } }: SignedCall, log: SupervisorLog): Facts {
  const project =
    projectsOfOrganisation(store, organisation).find(({ ProID }) => ProID === log.ProjectID) ??
    throwRefusal('您不在此项目中')
  const { SupervisorTypeID, SupervisorTypeName, ProfessionID, ProfessionName } =
    store.table(stationTypes).get(log.SupervisorTypeID ?? '') ?? throwRefusal('旁站类型不存在')
  return {
    SupervisorTypeID,
    SupervisorTypeName,
    ProfessionID,
    ProfessionName,
    ProjectID: project.ProID,
    ProjectName: project.ProName,
    StartTime: log.StartTime || throwRefusal('请填写开始时间'),
    ConstructionDescription: null,
    CheckDataDescription: null,
    CreaterID: account.ID,
    CreaterName: account.UserName,
    CreateTime: timeWithDashes(),
  }
}

export const createStation = (call: SignedCall, wish: StationRequest): string =>
  performOnce(
    call,
    'watch',
    () => {
      const { SupervisorLog: log } = wish
      const facts = factsOf(call, log)
      const stamp = { Version: 0, Key: '' }
      const nothing: StoredStation = {
        SupervisorLogID: randomUUID(),
        ProjectID: facts.ProjectID!,
        Version: 0,
        place: { ...placeOf(call, log), stamp },
        end: { ...endOf(call, log), stamp },
        entries: [],
        values: [],
        people: [call.asker.account.ID],
        facts,
      }
      return change(call, nothing, wish).SupervisorLogID
    },
    {
      describeLaterStep: voidSince(call),
      correct(id) {
        const known = call.store.table(stationRecords).get(id)!
        const { CreateTime } = known.facts
        change(
          call,
          { ...known, facts: { ...factsOf(call, { ...wish.SupervisorLog, ProjectID: known.ProjectID }), CreateTime } },
          wish,
        )
      },
    },
  )

export const updateStation = (call: SignedCall, wish: StationRequest): string => {
  const id = wish.SupervisorLog.SupervisorLogID ?? ''
  return performOnce(
    call,
    `watch ${id}`,
    () => {
      const known = call.store.table(stationRecords).get(id) ?? throwRefusal('该旁站记录不存在')
      if (isVoid(known)) throwRefusal('该旁站记录已作废，不能修改')
      if (!known.people.includes(call.asker.account.ID)) throwRefusal('您没有参与这次旁站，不能修改')
      return change(call, known, wish).SupervisorLogID
    },
    {
      describeLaterStep: voidSince(call),
      correct: () => void change(call, call.store.table(stationRecords).get(id)!, wish),
    },
  )
}

/** The number of open problems, by the ID of their station record. */
export function countOpenStationProblems(store: Store): Map<string, number> {
  const counts = new Map<string, number>()
  for (const problem of store.table(checkProblems).where({ ProblemType: PROBLEM_TYPE.SIDE_STATION })) {
    const { CheckBatchID = '' } = problem
    if (isProblemOpen(problem)) counts.set(CheckBatchID, (counts.get(CheckBatchID) ?? 0) + 1)
  }
  return counts
}

/** A station record as phones get it, without its entries, values and problems. */
export function createSupervisorLog(
  { SupervisorLogID, Version, facts, place, end }: StoredStation,
  open: ReadonlyMap<string, number>,
): SupervisorLog {
  const CheckProblemDescription: CheckProgress = String(open.get(SupervisorLogID) ?? CHECKS_FINISHED)
  const log = { ...facts, ...place, ...end, SupervisorLogID, Version, CheckProblemDescription }
  // Phones don't need the stamp, and JSON leaves out undefined fields.
  return Object.assign(log, { stamp: undefined })
}
