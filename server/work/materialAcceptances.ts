import { randomUUID } from 'node:crypto'
import type {
  AcceptancePersons, MaterialAcceptanceItem, MaterialAcceptanceModel, MaterialApplication, MaterialImage, MaterialStep,
  MaterialTrack,
} from '../../src/services/materialAcceptance/records'
import {
  isStepOpen, MATERIAL_STATUS, type MaterialStepName, openSteps, TEST_STATUS, TRACK,
} from '../../src/services/materialAcceptance/rules'
import { dashTime, readTime, refuse, type SignedCall } from '../action'
import { once } from '../company/receipts'
import { accounts, contractors, memberships, projects, zeroId } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { handOn, sendMessage, type Step } from './tasks'

type StoredItem = MaterialAcceptanceItem & {
  MaterialAcceptanceItemID: string
  EntryNumber: number | null
  /** The key of the request that brought it. */
  request?: SignedCall['key']
}

export interface MaterialAcceptance extends MaterialAcceptanceModel {
  CreaterID: string
  /** When the last party decided. */
  AcceptanceTime: string | null
  /** How many times the batch has been supplied. */
  Supply: number
  ItemList: StoredItem[]
  TrackList: MaterialTrack[]
}

export const materialAcceptances = defineTable<MaterialAcceptance>('materialAcceptance', 'MaterialAcceptanceID', { project: 'ProjectID' })

const MESSAGE = { WAITS: 10, DECIDED: 11, COPIED: 36, VOID: 55 } as const
const { ARRIVAL, SUPERVISOR, OWNER, ACCEPTED, EXIT, LEFT, DOWNGRADED, VOID } = MATERIAL_STATUS

type StepName = Exclude<MaterialStepName, 'edit' | 'supplyAgain' | 'switchTest'>

/** What each step writes down, and where it leads. */
const effects: Record<StepName, { track: number; title: string; next?: number; test?: number }> = {
  confirmArrival: { next: SUPERVISOR, track: TRACK.ARRIVED, title: '材料已到货' },
  passFirst: { next: OWNER, track: TRACK.FIRST_PASSED, title: '材料初验合格' },
  failFirst: { next: EXIT, track: TRACK.FAILED, title: '材料验收不合格，申请退场' },
  passFinally: { next: ACCEPTED, track: TRACK.PASSED, title: '材料验收合格' },
  failFinally: { next: EXIT, track: TRACK.FAILED, title: '材料验收不合格，申请退场' },
  accept: { next: ACCEPTED, track: TRACK.PASSED, title: '材料验收合格' },
  failWithExit: { next: LEFT, track: TRACK.FAILED_EXIT, title: '材料验收不合格并退场' },
  failWithDowngrade: { next: DOWNGRADED, track: TRACK.DOWNGRADED, title: '材料降级使用' },
  agreeToExit: { next: LEFT, track: TRACK.EXIT_AGREED, title: '材料已退场' },
  downgrade: { next: DOWNGRADED, track: TRACK.DOWNGRADED, title: '材料降级使用' },
  sendBack: { next: ARRIVAL, track: TRACK.SENT_BACK, title: '材料打回重新报验' },
  cancel: { next: VOID, track: TRACK.VOID, title: '材料验收已作废' },
  passTest: { test: TEST_STATUS.PASSED, track: TRACK.TEST_PASSED, title: '材料送检合格' },
  repeatTest: { test: TEST_STATUS.SECOND, track: TRACK.TEST_REPEATED, title: '材料送检不合格，二次送检' },
  failTest: { next: EXIT, test: TEST_STATUS.FAILED, track: TRACK.TEST_FAILED, title: '材料送检不合格并退场' },
}

const isClosed = ({ Status }: MaterialAcceptance) => Status === LEFT || Status === VOID
const isTested = (record: MaterialAcceptance) => !isClosed(record) && record.IsInspection
  && ([TEST_STATUS.FIRST, TEST_STATUS.SECOND] as unknown[]).includes(record.InspectionStatus)

const PARTIES = {
  Recipient: [ARRIVAL], Supervisor: [SUPERVISOR], Construction: [OWNER, EXIT],
} as const satisfies Record<string, number[]>

/** The parties whose turn it is. A laboratory test waits for two of them, whatever the status. */
const partiesNext = (record: MaterialAcceptance) => (Object.keys(PARTIES) as (keyof typeof PARTIES)[]).filter(party =>
  (PARTIES[party] as readonly number[]).includes(record.Status) || (party !== 'Recipient' && isTested(record)))

export const waitsFor = (record: MaterialAcceptance, organisation: string) =>
  partiesNext(record).some(party => record[`${party}OrgID`] === organisation)

const isPerson = (id: string | null): id is string => Boolean(id) && id !== zeroId

const nextOf = (record: MaterialAcceptance) => partiesNext(record).map(party => record[`${party}ID`]).filter(isPerson)

/** Whoever is next gets a task and a message. */
export function handOnMaterial(store: Store, record: MaterialAcceptance, facts: { title: string; time?: number }) {
  const step: Step = {
    ...facts, module: 3, record: record.MaterialAcceptanceID, text: record.AcceptanceName, code: MESSAGE.WAITS,
    next: nextOf(record), place: store.table(projects).get(record.ProjectID)!,
  }
  handOn(store, step)
  return step
}

/** The recipient hears of what others do, and so does whoever gets a copy. */
function tell({ store, asker }: SignedCall, record: MaterialAcceptance, title: string, code: number = MESSAGE.DECIDED) {
  const step = handOnMaterial(store, record, { title })
  const copied = (record.CcAccountStr ?? '').split(',').filter(Boolean)
  for (const id of new Set([record.RecipientID, ...copied])) {
    if (id === asker.account.ID || step.next.includes(id)) continue
    const copy = code === MESSAGE.DECIDED && copied.includes(id)
    sendMessage(store, id, { ...step, code: copy ? MESSAGE.COPIED : code })
  }
}

type Named = Pick<MaterialAcceptance, 'MaterialTypeName' | 'UsePart' | 'ItemList' | 'Supply'>

/** The class, what is in it, and where it goes: lists show nothing else of an application. */
export function nameOf({ MaterialTypeName, UsePart, ItemList, Supply }: Named): string {
  const [first] = ItemList
  const name = first && [first.MaterialName, first.MaterialAcceptanceItemModel].filter(Boolean).join(' ')
  const lines = name && ItemList.length > 1 ? `${name}等${ItemList.length}项` : name
  return [!lines?.includes(MaterialTypeName) && MaterialTypeName, lines, UsePart, Supply > 1 && `第${Supply}批`]
    .filter(Boolean).join('-')
}

/** A number as phones send it: typed, perhaps with blanks, or not at all. */
function quantity(value: unknown, refusal: string): number | null {
  const text = String(value ?? '').trim()
  if (!text) return null
  return Number.isFinite(Number(text)) && Number(text) >= 0 ? Number(text) : refuse(refusal)
}

/**
 * The lines as an application wants them; what was received stays with its line. Of a line that a colleague has added
 * meanwhile it knows nothing; those that an earlier attempt has brought come anew.
 */
function linesOf(
  { key: request }: SignedCall, wanted: readonly MaterialAcceptanceItem[], known: readonly StoredItem[] = [],
): StoredItem[] {
  const named = new Set(wanted.map(({ MaterialAcceptanceItemID }) => MaterialAcceptanceItemID))
  const others = known.filter(line => !named.has(line.MaterialAcceptanceItemID) && !(request && line.request === request))
  const lines = wanted.filter(({ IsDeleted }) => !IsDeleted).map(line => {
    const stored = known.find(({ MaterialAcceptanceItemID: id }) => id === line.MaterialAcceptanceItemID)
    const { MaterialName, BrandName, MaterialAcceptanceItemModel = null, Spec = null, UnitName = null } = line
    if (!MaterialName || !BrandName) refuse('请填写材料名称和品牌')
    return {
      MaterialAcceptanceItemID: stored?.MaterialAcceptanceItemID ?? randomUUID(), MaterialName, BrandName,
      MaterialAcceptanceItemModel, Spec, UnitName, EntryNumber: quantity(line.EntryNumber, `“${MaterialName}”的计划进场数不正确`),
      ReceiptNumber: stored?.ReceiptNumber ?? null, IsDeleted: false, request: stored ? stored.request : request,
    }
  })
  return [...lines, ...others]
}

type Wish = Partial<MaterialAcceptanceModel>

/** A person of the group or of a firm that works for it, with his own name and organisation. */
function personOf({ store, asker }: SignedCall, wish: Wish, party: keyof typeof PARTIES, missing: string) {
  const id = wish[`${party}ID`] ?? ''
  const places = store.whole.table(memberships).where({ AccountID: id, TopOrgID: asker.organisation.TopOrgID })
  const place = places.find(({ OrgID }) => OrgID === wish[`${party}OrgID`]) ?? places[0] ?? refuse(missing)
  return { id, name: store.whole.table(accounts).get(id)?.UserName ?? refuse(missing), organisation: place.OrgID }
}

function recipientOf(call: SignedCall, wish: Wish, ProID: string) {
  const firm = call.store.table(contractors).get(wish.ContractorsID ?? '')
  if (firm?.ProID !== ProID) refuse('请选择接收单位')
  const { id: RecipientID, name: RecipientName, organisation: RecipientOrgID } = personOf(call, wish, 'Recipient', '请选择接收人')
  return { ContractorsID: firm.ContractorsID, ContractorsName: firm.ContractorsName, RecipientID, RecipientName, RecipientOrgID }
}

function supervisorOf(call: SignedCall, wish: Wish) {
  const { id: SupervisorID, name: SupervisorName, organisation: SupervisorOrgID } = personOf(call, wish, 'Supervisor', '请选择监理')
  return { SupervisorID, SupervisorName, SupervisorOrgID }
}

const noAcceptor = { ConstructionID: zeroId, ConstructionName: null, ConstructionOrgID: zeroId }

function acceptorOf(call: SignedCall, wish: Wish, isNeeded: boolean) {
  if (!isNeeded && !isPerson(wish.ConstructionID ?? null)) return noAcceptor
  const { id: ConstructionID, name: ConstructionName, organisation: ConstructionOrgID } =
    personOf(call, wish, 'Construction', '请选择单位验收人')
  return { ConstructionID, ConstructionName, ConstructionOrgID }
}

/** What whoever writes or corrects an application decides. */
function applicationOf(call: SignedCall, wish: Wish, isFollowed: boolean) {
  const { store } = call
  const type = store.table(materialTypes).get(wish.MaterialTypeID ?? '') ?? refuse('请选择材料分类')
  if (readTime(wish.PlanDate) === null) refuse('请先选择计划进场日期')
  const copied = (wish.CcAccountStr ?? '').split(',').filter(Boolean)
  return {
    MaterialTypeID: type.MaterialTypeID, MaterialTypeName: type.MaterialTypeName, UsePart: wish.UsePart ?? null,
    PlanDate: wish.PlanDate!, SupplyCategoryType: [1, 2, 3].find(kind => kind === Number(wish.SupplyCategoryType)) ?? refuse('请选择供货类别'),
    CcAccountStr: copied.join(), CcAccountNameStr: copied.map(id => store.whole.table(accounts).get(id)?.UserName ?? refuse('抄送人不存在')).join(),
    ...supervisorOf(call, wish), ...acceptorOf(call, wish, isFollowed),
  }
}

export function apply(call: SignedCall, { MaterialAcceptance: wish, MaterialAcceptanceItemList: lines }: MaterialApplication): string {
  return once(call, 'material', undefined, () => {
    const project = call.store.table(projects).get(wish.ProjectID ?? '')
    if (!project) refuse('该项目不存在')
    const application = {
      ...applicationOf(call, wish, wish.IsAcceptance !== false), ...recipientOf(call, wish, project.ProID),
      ItemList: linesOf(call, lines), Supply: 1,
    }
    const record = call.store.table(materialAcceptances).put({
      ...application, MaterialAcceptanceID: randomUUID(), AcceptanceName: nameOf(application), ProjectID: project.ProID,
      ProName: project.ProName, DeliveryNoteID: zeroId, IsAcceptance: wish.IsAcceptance !== false, ...atStart(call),
    })
    tell(call, record, '材料进场申请')
    return record.MaterialAcceptanceID
  }, id => {
    const known = call.store.table(materialAcceptances).get(id)
    // The answer got lost, and the applicant has gone on writing.
    if (known?.Status === ARRIVAL && !known.TrackList.length) correct(call, known, wish, lines)
  })
}

const atStart = ({ asker }: SignedCall) => ({
  Status: ARRIVAL, IsInspection: false, InspectionStatus: null, IsPullSuccess: 0, TrackList: [], IsDeleted: false,
  CreaterID: asker.account.ID, CreateTime: dashTime(), AcceptanceTime: null,
})

function correct(call: SignedCall, known: MaterialAcceptance, wish: Wish, lines: readonly MaterialAcceptanceItem[]) {
  const changes = {
    ...applicationOf(call, wish, known.IsAcceptance),
    ...(known.Status === ARRIVAL && recipientOf(call, wish, known.ProjectID)),
    // Those of a delivery note are fixed.
    ItemList: isPerson(known.DeliveryNoteID ?? null) ? known.ItemList : linesOf(call, lines, known.ItemList),
  }
  const record = call.store.table(materialAcceptances)
    .update(known.MaterialAcceptanceID, { ...changes, AcceptanceName: nameOf({ ...known, ...changes }) })
  const peopleOf = (some: MaterialAcceptance) => partiesNext(some).map(party => some[`${party}ID`]).join()
  if (peopleOf(known) !== peopleOf(record)) tell(call, record, '材料验收人员已变更')
}

/** What the loser of a race is told. */
function lastEvent({ TrackList }: MaterialAcceptance): string {
  const last = TrackList.at(-1)?.TrackingModel
  const step = Object.values(effects).find(({ track }) => track === last?.MaterialAcceptanceType)
  return last && step ? `${last.CreaterName}已于${last.CreateTime.slice(5, 16)}处理：${step.title}` : '该材料验收的状态不允许此操作'
}

/** The record, if the asker may take this step now. */
function recordFor({ store, asker }: SignedCall, id: string, step: MaterialStepName): MaterialAcceptance {
  const record = store.table(materialAcceptances).get(id) ?? refuse('该材料验收不存在')
  if (!isStepOpen(record, record.TrackList, step)) refuse(lastEvent(record))
  const isTheirs = openSteps(record, record.TrackList, { OrgModel: asker.organisation }).includes(step)
  return isTheirs ? record : refuse('您所在的单位不能进行此操作')
}

export function update(call: SignedCall, { MaterialAcceptance: wish, MaterialAcceptanceItemList: lines }: MaterialApplication) {
  return once(call, `material edit ${wish.MaterialAcceptanceID}`, undefined, () => {
    correct(call, recordFor(call, wish.MaterialAcceptanceID ?? '', 'edit'), wish, lines)
    return null
  }, () => {
    const known = call.store.table(materialAcceptances).get(wish.MaterialAcceptanceID ?? '')
    if (known && isStepOpen(known, known.TrackList, 'edit')) correct(call, known, wish, lines)
  })
}

/** The receiving firm names who is still missing. */
export function completePersons(call: SignedCall, wish: AcceptancePersons) {
  const { MaterialAcceptanceID: id } = recordFor(call, wish.MaterialAcceptanceID, 'confirmArrival')
  call.store.table(materialAcceptances).update(id, { ...supervisorOf(call, wish), ...acceptorOf(call, wish, true) })
}

const imageOf = ({ FileUrl, PhotoTypeID, PhotoTypeName, PhotoTypeExplain }: MaterialImage): MaterialImage =>
  ({ FileUrl, ...(PhotoTypeID && { PhotoTypeID, PhotoTypeName, PhotoTypeExplain }) })

function trackOf({ asker }: SignedCall, wish: MaterialStep, MaterialAcceptanceType: number): MaterialTrack {
  const { MaterialAcceptanceID, Content } = wish.MaterialAcceptanceTracking
  return {
    TrackingModel: {
      MaterialAcceptanceTrackingID: randomUUID(), MaterialAcceptanceID, CreaterID: asker.account.ID,
      CreaterName: asker.account.UserName, CreateTime: dashTime(), CompanyLevelOrgName: asker.organisation.name,
      MaterialAcceptanceType, Content: Content ?? '',
    },
    ImageList: (wish.MaterialImagesList ?? []).map(imageOf),
  }
}

/** The first test begins once it is required and the batch is there. */
function testFor({ IsInspection, InspectionStatus, TrackList }: MaterialAcceptance): number | null {
  const hasArrived = TrackList.some(({ TrackingModel }) => TrackingModel.MaterialAcceptanceType === TRACK.ARRIVED)
  return InspectionStatus || (IsInspection && hasArrived ? TEST_STATUS.FIRST : null)
}

const ENDS: readonly number[] = [ACCEPTED, LEFT, DOWNGRADED]

type StepWish = MaterialStep & { IsInspection?: unknown }
type ChangesOf = (record: MaterialAcceptance) => Partial<MaterialAcceptance>

const trackId = ({ TrackingModel }: MaterialTrack) => TrackingModel.MaterialAcceptanceTrackingID

/** A step that comes too late is refused, and its author hears who was faster. */
export function takeStep(call: SignedCall, step: StepName, wish: StepWish, changesOf: ChangesOf = () => ({})): string {
  const { MaterialAcceptanceID: id } = wish.MaterialAcceptanceTracking
  const table = call.store.table(materialAcceptances)
  return once(call, `material ${step} ${id}`, undefined, () => {
    const known = recordFor(call, id, step)
    const { track, title, next, test } = effects[step]
    const Status = next === undefined || (test && isClosed(known)) ? known.Status : next
    const taken = trackOf(call, wish, track)
    const changed: MaterialAcceptance = {
      ...known, ...changesOf(known), Status, InspectionStatus: test ?? known.InspectionStatus,
      // A step can ask for a test, never call one off.
      IsInspection: known.IsInspection || wish.IsInspection === true,
      TrackList: [...known.TrackList, taken],
      ...(Status !== known.Status && { AcceptanceTime: ENDS.includes(Status) ? dashTime() : null }),
    }
    tell(call, table.put({ ...changed, InspectionStatus: testFor(changed) }), title, step === 'cancel' ? MESSAGE.VOID : undefined)
    return trackId(taken)
  }, taken => {
    // The answer got lost, and its author has gone on writing; what followed was decided on the first version.
    const known = table.get(id)
    const last = known?.TrackList.at(-1)
    if (!known || !last || trackId(last) !== taken) return
    const { TrackingModel, ImageList } = trackOf(call, wish, last.TrackingModel.MaterialAcceptanceType)
    const corrected = { TrackingModel: { ...last.TrackingModel, Content: TrackingModel.Content }, ImageList }
    table.update(id, { ...changesOf(known), TrackList: [...known.TrackList.slice(0, -1), corrected] })
  })
}

export function confirmArrival(call: SignedCall, wish: MaterialStep & { MaterialAcceptanceItemList: MaterialAcceptanceItem[] }) {
  return takeStep(call, 'confirmArrival', wish, ({ ItemList, SupervisorID, ConstructionID }) => {
    if (!isPerson(SupervisorID)) refuse('请选择监理')
    if (!isPerson(ConstructionID)) refuse('请选择单位验收人')
    return {
      ItemList: ItemList.map(line => {
        const sent = wish.MaterialAcceptanceItemList.find(({ MaterialAcceptanceItemID: item }) => item === line.MaterialAcceptanceItemID)
        const refusal = `“${line.MaterialName}”的实收数不正确`
        const ReceiptNumber = quantity(sent?.ReceiptNumber, refusal)
        if (ReceiptNumber !== null && line.EntryNumber !== null && ReceiptNumber > line.EntryNumber) refuse(refusal)
        return { ...line, ReceiptNumber }
      }),
    }
  })
}

/** Requires a laboratory test, or calls it off while it has no result. */
export function switchTest(call: SignedCall, id: string) {
  return once(call, `material test ${id}`, undefined, () => {
    const known = recordFor(call, id, 'switchTest')
    const changed = { ...known, IsInspection: !known.IsInspection, InspectionStatus: null }
    const record = call.store.table(materialAcceptances).put({ ...changed, InspectionStatus: testFor(changed) })
    if (isTested(record) !== isTested(known)) tell(call, record, record.IsInspection ? '材料需要送检' : '材料无需送检')
    return null
  })
}

/** The batch that has left comes again, as a record of its own. */
export function supplyAgain(call: SignedCall, id: string): string {
  return once(call, `material supply ${id}`, undefined, () => {
    const known = recordFor(call, id, 'supplyAgain')
    const batch = {
      ...known, Supply: (known.Supply ?? 1) + 1,
      ItemList: known.ItemList.map(line => ({ ...line, MaterialAcceptanceItemID: randomUUID(), ReceiptNumber: null })),
    }
    const record = call.store.table(materialAcceptances)
      .put({ ...batch, ...atStart(call), MaterialAcceptanceID: randomUUID(), AcceptanceName: nameOf(batch) })
    tell(call, record, '材料重新供货')
    return record.MaterialAcceptanceID
  })
}
