import { randomUUID } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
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
import { stationTypes } from '../../dictionaries/stationTypes'
import type { Store } from '../../store/store'
import { defineTable } from '../../store/table'
import {
  type CheckProblem,
  checkProblems,
  createProblem,
  isProblemOpen,
  isProblemWithoutFurtherSteps,
} from '../checkProblems'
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
type Facts = Omit<SupervisorLog, keyof Place | keyof End | 'CheckProblemDescription' | 'SupervisorLogID'>

export interface StoredStation {
  SupervisorLogID: string
  ProjectID: string
  facts: Facts
  place: Place
  end: End
  entries: ConstructionEntry[]
  values: MeasuredValue[]
  /** The problems of the last change that contained any: their IDs, by the phone's key for each problem. */
  raised?: { Key: string; problems: Record<string, string> }
  /** The account that started the station record, and all to which it was handed over. */
  people: string[]
  /** The account that made the last change. */
  editor: string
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

/** The sent verdicts. New ones get an ID, and the sender as their author. */
const entriesOf = (
  { asker: { account } }: SignedCall,
  { SupervisorLogID, entries }: StoredStation,
  wish: StationRequest,
) =>
  (wish.ConstructionList ?? []).map((entry): ConstructionEntry => {
    const storedEntry = entries.find((each) => each.SupervisorLogConstructionID === entry.SupervisorLogConstructionID)
    return {
      ...published(entry, entryFields),
      SupervisorLogConstructionID: storedEntry?.SupervisorLogConstructionID ?? randomUUID(),
      SupervisorLogID,
      CreaterID: storedEntry?.CreaterID ?? account.ID,
      CreaterName: storedEntry?.CreaterName ?? account.UserName,
      ImgList: null,
    }
  })

/** The sent values. New ones get an ID. */
const valuesOf = ({ SupervisorLogID, values }: StoredStation, wish: StationRequest) =>
  (wish.CheckDataList ?? []).map((value): MeasuredValue => {
    const known = values.find((each) => each.SupervisorLogCheckDataID === value.SupervisorLogCheckDataID)
    const SupervisorLogCheckDataID = known?.SupervisorLogCheckDataID ?? randomUUID()
    return { ...published(value, valueFields), SupervisorLogID, SupervisorLogCheckDataID }
  })

/**
 * Returns the keys under which the problems of a request are stored. In a repeated request, a new problem can get the
 * key of a problem that only the first attempt contained, and then replaces that problem.
 */
function keysOf(store: Store, { raised }: StoredStation, Key: string, sentKeys: readonly string[]): string[] {
  const raisedProblems = Object.entries(raised?.Key === Key ? raised.problems : {})
  const free = raisedProblems
    .filter(([key, id]) => !sentKeys.includes(key) && isProblemWithoutFurtherSteps(store, id))
    .map(([key]) => key)
  return sentKeys.map((key) => (raisedProblems.some(([each]) => each === key) ? key : (free.shift() ?? key)))
}

/** Creates check problems from the problems that a station record contains. */
function raiseProblems(call: SignedCall, watch: StoredStation, wish: StationRequest) {
  const {
    SupervisorLogID,
    facts: { ProjectID, ProjectName },
  } = watch
  const sentProblems = (wish.CheckProblemList ?? []).map(({ CheckProblemModel }) => CheckProblemModel)
  if (!sentProblems.length) return
  const Key = String(call.resendKey ?? randomUUID())
  const keys = keysOf(
    call.store,
    watch,
    Key,
    sentProblems.map(({ saveLocalTime }) => saveLocalTime),
  )
  const before = watch.raised?.Key === Key ? watch.raised.problems : {}
  const ids = sentProblems.map((problem, place) => {
    const problemID = before[keys[place]!]
    if (problemID && !isProblemWithoutFurtherSteps(call.store, problemID)) return problemID
    const marks = problem.ProjectPicTagJson
    const CheckProblemModel = {
      ...(omitFields(problem, 'position') as object),
      ProID: ProjectID!,
      ProName: ProjectName!,
      CheckBatchID: SupervisorLogID,
      ProjectPicTagJson: typeof marks === 'string' ? marks : JSON.stringify(marks ?? []),
    }
    return createProblem({ ...call, resendKey: `${SupervisorLogID} ${keys[place]}` }, { CheckProblemModel })
  })
  const problems = { ...before, ...Object.fromEntries(ids.map((id, place) => [keys[place]!, id])) }
  call.store.table(stationRecords).update(SupervisorLogID, { raised: { Key, problems } })
}

export const findStationProblems = (store: Store, SupervisorLogID: string): Readonly<CheckProblem>[] =>
  SupervisorLogID ? store.table(checkProblems).where({ CheckBatchID: SupervisorLogID }) : []

/** The place without the fields that only station records have. */
export const pickStationPlace = (place: Place) => omitFields(place, 'position')

/** Gives all problems of a station record the place of the record. */
function moveProblems(store: Store, { SupervisorLogID, place }: StoredStation) {
  const fields = {
    ...pickStationPlace(place),
    ProjectPicTagJson: place.ProjectPicTagJson ?? '[]',
  } as Partial<CheckProblem>
  for (const { CheckProblemID } of findStationProblems(store, SupervisorLogID))
    store.table(checkProblems).update(CheckProblemID, fields)
}

/** Replaces the stored record by the sent one. */
function change(call: SignedCall, storedWatch: StoredStation, wish: StationRequest): StoredStation {
  const log = { ...wish.SupervisorLog, ProjectID: storedWatch.ProjectID }
  const end = endOf(call, log)
  const watch = call.store.table(stationRecords).put({
    ...storedWatch,
    facts: { ...storedWatch.facts, ...pick(log, ['ConstructionDescription', 'CheckDataDescription']) },
    place: placeOf(call, log),
    end,
    entries: entriesOf(call, storedWatch, wish),
    values: valuesOf(storedWatch, wish),
    people: [...new Set([...storedWatch.people, ...(end.HandoverID ? [end.HandoverID] : [])])],
    editor: call.asker.account.ID,
  })
  if (!isDeepStrictEqual(watch.place, storedWatch.place)) moveProblems(call.store, watch)
  raiseProblems(call, watch, wish)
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
      const nothing: StoredStation = {
        SupervisorLogID: randomUUID(),
        ProjectID: facts.ProjectID!,
        place: placeOf(call, log),
        end: endOf(call, log),
        entries: [],
        values: [],
        people: [call.asker.account.ID],
        editor: call.asker.account.ID,
        facts,
      }
      return change(call, nothing, wish).SupervisorLogID
    },
    {
      describeLaterStep: (id, hasChanged) =>
        voidSince(call)(id, hasChanged) ||
        (hasChanged &&
          call.store.table(stationRecords).get(id)!.editor !== call.asker.account.ID &&
          '其他人已修改该旁站记录'),
      correct(id) {
        const watch = call.store.table(stationRecords).get(id)!
        const { CreateTime } = watch.facts
        change(
          call,
          { ...watch, facts: { ...factsOf(call, { ...wish.SupervisorLog, ProjectID: watch.ProjectID }), CreateTime } },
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
      const watch = call.store.table(stationRecords).get(id) ?? throwRefusal('该旁站记录不存在')
      if (isVoid(watch)) throwRefusal('该旁站记录已作废，不能修改')
      if (!watch.people.includes(call.asker.account.ID)) throwRefusal('您没有参与这次旁站，不能修改')
      return change(call, watch, wish).SupervisorLogID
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
  { SupervisorLogID, facts, place, end }: StoredStation,
  open: ReadonlyMap<string, number>,
): SupervisorLog {
  const CheckProblemDescription: CheckProgress = String(open.get(SupervisorLogID) ?? CHECKS_FINISHED)
  return { ...facts, ...place, ...end, SupervisorLogID, CheckProblemDescription }
}
