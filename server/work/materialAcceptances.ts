import type {
  MaterialAcceptanceItem,
  MaterialAcceptanceModel,
  MaterialTrack,
} from '../../src/services/materialAcceptance/records'
import {
  isMaterialStepOpenToAnyParty,
  MATERIAL_STATUS,
  type MaterialStepName,
  findMaterialStepsOpenTo,
  LABORATORY_TEST_STATUS,
  MATERIAL_TRACK_TYPE,
} from '../../src/services/materialAcceptance/rules'
import { timeWithDashes, throwRefusal, type SignedCall } from '../action'
import { projects, NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { assignTasks, sendMessage, type WorkStep } from './tasks'

export type StoredMaterialItem = MaterialAcceptanceItem & {
  MaterialAcceptanceItemID: string
  EntryNumber: number | null
  /** Key of the request that added the item. */
  request?: SignedCall['resendKey']
}

export interface MaterialAcceptance extends MaterialAcceptanceModel {
  CreaterID: string
  /** When the batch was accepted, was downgraded or left the site; null if it hasn't. */
  AcceptanceTime: string | null
  /** 1 for the first delivery of a batch, 2 for the one that replaced it, and so on. */
  Supply: number
  ItemList: StoredMaterialItem[]
  TrackList: MaterialTrack[]
  /** Who last changed the application, and when. */
  edited?: { ID: string; UserName: string; time: string }
}

export const materialAcceptances = defineTable<MaterialAcceptance>('materialAcceptance', 'MaterialAcceptanceID', {
  project: 'ProjectID',
})

export const MATERIAL_MESSAGE = { WAITS: 10, DECIDED: 11, COPIED: 36, VOID: 55 } as const
const { ARRIVAL, SUPERVISOR, OWNER, ACCEPTED, EXIT, LEFT, DOWNGRADED, VOID } = MATERIAL_STATUS

export type TrackedMaterialStep = Exclude<MaterialStepName, 'edit' | 'supplyAgain' | 'switchTest'>

/**
 * What each step leads to: its entry in the log (`track`), the title of its message, and the next status of the record
 * (`next`) and of the laboratory test (`test`).
 */
export const materialStepEffects: Record<
  TrackedMaterialStep,
  { track: number; title: string; next?: number; test?: number }
> = {
  confirmArrival: { next: SUPERVISOR, track: MATERIAL_TRACK_TYPE.ARRIVED, title: '材料已到货' },
  passFirst: { next: OWNER, track: MATERIAL_TRACK_TYPE.FIRST_PASSED, title: '材料初验合格' },
  failFirst: { next: EXIT, track: MATERIAL_TRACK_TYPE.FAILED, title: '材料验收不合格，申请退场' },
  passFinally: { next: ACCEPTED, track: MATERIAL_TRACK_TYPE.PASSED, title: '材料验收合格' },
  failFinally: { next: EXIT, track: MATERIAL_TRACK_TYPE.FAILED, title: '材料验收不合格，申请退场' },
  accept: { next: ACCEPTED, track: MATERIAL_TRACK_TYPE.PASSED, title: '材料验收合格' },
  failWithExit: { next: LEFT, track: MATERIAL_TRACK_TYPE.FAILED_EXIT, title: '材料验收不合格并退场' },
  failWithDowngrade: { next: DOWNGRADED, track: MATERIAL_TRACK_TYPE.DOWNGRADED, title: '材料降级使用' },
  agreeToExit: { next: LEFT, track: MATERIAL_TRACK_TYPE.EXIT_AGREED, title: '材料已退场' },
  downgrade: { next: DOWNGRADED, track: MATERIAL_TRACK_TYPE.DOWNGRADED, title: '材料降级使用' },
  sendBack: { next: ARRIVAL, track: MATERIAL_TRACK_TYPE.SENT_BACK, title: '材料打回重新报验' },
  cancel: { next: VOID, track: MATERIAL_TRACK_TYPE.VOID, title: '材料验收已作废' },
  passTest: { test: LABORATORY_TEST_STATUS.PASSED, track: MATERIAL_TRACK_TYPE.TEST_PASSED, title: '材料送检合格' },
  repeatTest: {
    test: LABORATORY_TEST_STATUS.SECOND,
    track: MATERIAL_TRACK_TYPE.TEST_REPEATED,
    title: '材料送检不合格，二次送检',
  },
  failTest: {
    next: EXIT,
    test: LABORATORY_TEST_STATUS.FAILED,
    track: MATERIAL_TRACK_TYPE.TEST_FAILED,
    title: '材料送检不合格并退场',
  },
}

export const isMaterialAcceptanceClosed = ({ Status }: MaterialAcceptance) => Status === LEFT || Status === VOID
export const isLaboratoryTestRunning = (record: MaterialAcceptance) =>
  !isMaterialAcceptanceClosed(record) &&
  record.IsInspection &&
  ([LABORATORY_TEST_STATUS.FIRST, LABORATORY_TEST_STATUS.SECOND] as unknown[]).includes(record.InspectionStatus)

const PARTIES = {
  Recipient: [ARRIVAL],
  Supervisor: [SUPERVISOR],
  Construction: [OWNER, EXIT],
} as const satisfies Record<string, number[]>

export type MaterialParty = keyof typeof PARTIES

/**
 * The parties that have to act next. While a laboratory test runs, these always include the supervisor and the owner.
 */
export const findPendingParties = (record: MaterialAcceptance) =>
  (Object.keys(PARTIES) as MaterialParty[]).filter(
    (party) =>
      (PARTIES[party] as readonly number[]).includes(record.Status) ||
      (party !== 'Recipient' && isLaboratoryTestRunning(record)),
  )

export const isMaterialTurnOf = (record: MaterialAcceptance, organisation: string) =>
  findPendingParties(record).some((party) => record[`${party}OrgID`] === organisation)

export const isRealId = (id: string | null): id is string => Boolean(id) && id !== NO_ID

const nextOf = (record: MaterialAcceptance) =>
  findPendingParties(record)
    .map((party) => record[`${party}ID`])
    .filter(isRealId)

/** Gives each person who has to act next a to-do and a message. */
export function assignMaterialTask(store: Store, record: MaterialAcceptance, facts: { title: string; time?: number }) {
  const step: WorkStep = {
    ...facts,
    module: 3,
    record: record.MaterialAcceptanceID,
    text: record.AcceptanceName,
    code: MATERIAL_MESSAGE.WAITS,
    next: nextOf(record),
    place: store.table(projects).get(record.ProjectID)!,
  }
  assignTasks(store, step)
  return step
}

/**
 * Gives the people who have to act next a to-do and a message. The person who receives the material and all who get a
 * copy get a message, too, except the asker.
 */
export function notifyMaterialPeople(
  { store, asker }: SignedCall,
  record: MaterialAcceptance,
  title: string,
  code: number = MATERIAL_MESSAGE.DECIDED,
) {
  const step = assignMaterialTask(store, record, { title })
  const copied = (record.CcAccountStr ?? '').split(',').filter(Boolean)
  for (const id of new Set([record.RecipientID, ...copied])) {
    if (id === asker.account.ID || step.next.includes(id)) continue
    const copy = code === MATERIAL_MESSAGE.DECIDED && copied.includes(id)
    sendMessage(store, id, { ...step, code: copy ? MATERIAL_MESSAGE.COPIED : code })
  }
}

type Named = Pick<MaterialAcceptance, 'MaterialTypeName' | 'UsePart' | 'ItemList' | 'Supply'>

/** The name of an application in lists, such as "钢材-螺纹钢 HRB400等2项-3#楼-第2批". */
export function createMaterialAcceptanceName({ MaterialTypeName, UsePart, ItemList, Supply }: Named): string {
  const [first] = ItemList
  const name = first && [first.MaterialName, first.MaterialAcceptanceItemModel].filter(Boolean).join(' ')
  const lines = name && ItemList.length > 1 ? `${name}等${ItemList.length}项` : name
  return [!lines?.includes(MaterialTypeName) && MaterialTypeName, lines, UsePart, Supply > 1 && `第${Supply}批`]
    .filter(Boolean)
    .join('-')
}

/** Converts a typed quantity to a number, and an empty one to null. Throws `refusal` if it isn't valid. */
export function parseQuantity(value: unknown, refusal: string): number | null {
  const text = String(value ?? '').trim()
  if (!text) return null
  return Number.isFinite(Number(text)) && Number(text) >= 0 ? Number(text) : throwRefusal(refusal)
}

/** The initial fields of a batch that hasn't arrived yet. */
export const createInitialMaterialFields = ({ asker }: SignedCall) => ({
  Status: ARRIVAL,
  IsInspection: false,
  InspectionStatus: null,
  IsPullSuccess: 0,
  TrackList: [],
  IsDeleted: false,
  CreaterID: asker.account.ID,
  CreateTime: timeWithDashes(),
  AcceptanceTime: null,
})

/** The refusal for a step that the record's state doesn't allow. Names the newest step, if there is one. */
export function describeLastMaterialStep({ TrackList }: MaterialAcceptance): string {
  const last = TrackList.at(-1)?.TrackingModel
  const step = Object.values(materialStepEffects).find(({ track }) => track === last?.MaterialAcceptanceType)
  return last && step
    ? `${last.CreaterName}已于${last.CreateTime.slice(5, 16)}处理：${step.title}`
    : '该材料验收的状态不允许此操作'
}

/**
 * Describes the newest step if the record has more than `steps` steps, or else the last change of the application if
 * another user made it. Otherwise null.
 */
export function describeLaterMaterialStep(
  { asker }: SignedCall,
  record: MaterialAcceptance,
  steps: number,
): string | null {
  if (record.TrackList.length > steps) return describeLastMaterialStep(record)
  const { edited } = record
  return edited && edited.ID !== asker.account.ID ? `${edited.UserName}已于${edited.time.slice(5, 16)}修改` : null
}

/** Returns the record if the asker's organisation may take this step now; otherwise throws. */
export function requireMaterialAcceptanceForStep(
  { store, asker }: SignedCall,
  id: string,
  step: MaterialStepName,
): MaterialAcceptance {
  const record = store.table(materialAcceptances).get(id) ?? throwRefusal('该材料验收不存在')
  if (!isMaterialStepOpenToAnyParty(record, record.TrackList, step)) throwRefusal(describeLastMaterialStep(record))
  const isTheirs = findMaterialStepsOpenTo(record, record.TrackList, { OrgModel: asker.organisation }).includes(step)
  return isTheirs ? record : throwRefusal('您所在的单位不能进行此操作')
}
