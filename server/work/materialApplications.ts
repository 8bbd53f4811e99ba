/*
 * Creates and edits applications for material deliveries. Both entry points run inside
 * `performOnce` and share `applicationOf`, which turns the untrusted fields of a request into
 * checked ones, and `linesOf`, which merges the sent lines with the stored ones. A first request
 * stores a new record and notifies people, while an edit, or a repeated request that needs a
 * correction, goes through `correct`. Names of people, firms and material types come from the
 * tables, not from the request. A refusal is thrown while the new fields are being built, thus
 * before anything is stored.
 */
import { randomUUID } from 'node:crypto'
import type {
  AcceptancePersons,
  MaterialAcceptanceItem,
  MaterialAcceptanceModel,
  MaterialApplication,
} from '../../src/services/materialAcceptance/records'
import { MATERIAL_STATUS } from '../../src/services/materialAcceptance/rules'
import { timeWithDashes, parseTime, throwRefusal, type SignedCall } from '../action'
import { isSavingCorrection, performOnce } from '../company/receipts'
import { accounts, contractors, memberships, projects, NO_ID } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import {
  createInitialMaterialFields,
  describeLaterMaterialStep,
  isRealId,
  type MaterialAcceptance,
  materialAcceptances,
  createMaterialAcceptanceName,
  findPendingParties,
  type MaterialParty,
  parseQuantity,
  requireMaterialAcceptanceForStep,
  type StoredMaterialItem,
  notifyMaterialPeople,
} from './materialAcceptances'

/**
 * The receiving firm and person can be replaced only while a record has this status, see
 * `correct`.
 */
const { ARRIVAL } = MATERIAL_STATUS

/**
 * The lines of an application after this request. A line keeps its received quantity. Lines that the request doesn't
 * mention stay, too, unless an earlier attempt of this request has added them.
 */
function linesOf(
  { resendKey: request }: SignedCall,
  sentLines: readonly MaterialAcceptanceItem[],
  storedLines: readonly StoredMaterialItem[] = [],
): StoredMaterialItem[] {
  // Deleted lines count as named, too. With A and B stored, a request that marks A as deleted and
  // adds C gives C, B: A is named but filtered out below, and B is kept as unmentioned.
  const named = new Set(sentLines.map(({ MaterialAcceptanceItemID }) => MaterialAcceptanceItemID))
  // A new line gets its ID here, so a repeated request can't name the line that its first attempt
  // added. Its `request` key identifies that line instead, and dropping it prevents a duplicate.
  // The check for an empty key matters: without it, a request without a key would drop the
  // unmentioned lines that have no key either.
  const others = storedLines.filter(
    (line) => !named.has(line.MaterialAcceptanceItemID) && !(request && line.request === request),
  )
  const lines = sentLines
    .filter(({ IsDeleted }) => !IsDeleted)
    .map((line) => {
      // An ID counts only if this record already has such a line. Otherwise the line is treated as
      // new and gets a fresh ID, as every line of a new application does.
      const stored = storedLines.find(({ MaterialAcceptanceItemID: id }) => id === line.MaterialAcceptanceItemID)
      const { MaterialName, BrandName, MaterialAcceptanceItemModel = null, Spec = null, UnitName = null } = line
      if (!MaterialName || !BrandName) throwRefusal('请填写材料名称和品牌')
      // A stored line keeps the key of the request that added it, even if another request edits
      // it.
      return {
        MaterialAcceptanceItemID: stored?.MaterialAcceptanceItemID ?? randomUUID(),
        MaterialName,
        BrandName,
        MaterialAcceptanceItemModel,
        Spec,
        UnitName,
        EntryNumber: parseQuantity(line.EntryNumber, `“${MaterialName}”的计划进场数不正确`),
        ReceiptNumber: stored?.ReceiptNumber ?? null,
        IsDeleted: false,
        request: stored ? stored.request : request,
      }
    })
  // Sent lines come first, and the first line of the list gives the application its name, so this
  // order shows in `AcceptanceName`.
  return [...lines, ...others]
}

type Wish = Partial<MaterialAcceptanceModel>

/**
 * The ID, name and organisation of the person chosen for a party. Refuses the request with the text `missing` if he
 * belongs neither to the group nor to a firm that works for it.
 */
function personOf({ store, asker }: SignedCall, wish: Wish, party: MaterialParty, missing: string) {
  const id = wish[`${party}ID`] ?? ''
  const places = store.whole.table(memberships).where({ AccountID: id, TopOrgID: asker.organisation.TopOrgID })
  // The organisation in the request is only a preference among the person's memberships. If he
  // belongs to X and Y and the request names Y, the result is Y; if it names Z, the result is the
  // first membership found. The record thus holds an organisation he really belongs to.
  const place = places.find(({ OrgID }) => OrgID === wish[`${party}OrgID`]) ?? places[0] ?? throwRefusal(missing)
  return { id, name: store.whole.table(accounts).get(id)?.UserName ?? throwRefusal(missing), organisation: place.OrgID }
}

function recipientOf(call: SignedCall, wish: Wish, ProID: string) {
  const firm = call.store.table(contractors).get(wish.ContractorsID ?? '')
  // One comparison covers two cases: for an unknown firm the left side is undefined, and for a
  // firm of another project it is a different ID.
  if (firm?.ProID !== ProID) throwRefusal('请选择接收单位')
  const {
    id: RecipientID,
    name: RecipientName,
    organisation: RecipientOrgID,
  } = personOf(call, wish, 'Recipient', '请选择接收人')
  return {
    ContractorsID: firm.ContractorsID,
    ContractorsName: firm.ContractorsName,
    RecipientID,
    RecipientName,
    RecipientOrgID,
  }
}

function supervisorOf(call: SignedCall, wish: Wish) {
  const {
    id: SupervisorID,
    name: SupervisorName,
    organisation: SupervisorOrgID,
  } = personOf(call, wish, 'Supervisor', '请选择监理')
  return { SupervisorID, SupervisorName, SupervisorOrgID }
}

/**
 * `isRealId` rejects `NO_ID`, so a record with these values gives the acceptor neither a to-do nor
 * a message.
 */
const noAcceptor = { ConstructionID: NO_ID, ConstructionName: null, ConstructionOrgID: NO_ID }

/**
 * An acceptor who isn't needed may still be chosen, and is then checked like a needed one. Only a
 * missing choice leads to `noAcceptor`.
 */
function acceptorOf(call: SignedCall, wish: Wish, isNeeded: boolean) {
  if (!isNeeded && !isRealId(wish.ConstructionID ?? null)) return noAcceptor
  const {
    id: ConstructionID,
    name: ConstructionName,
    organisation: ConstructionOrgID,
  } = personOf(call, wish, 'Construction', '请选择单位验收人')
  return { ConstructionID, ConstructionName, ConstructionOrgID }
}

/** Checks the fields that an author may set in an application, and adds the names of its people. */
function applicationOf(call: SignedCall, wish: Wish, isFollowed: boolean) {
  const { store } = call
  // The type's name is copied from the table into the record, so a name sent along with the ID has
  // no effect.
  const type = store.table(materialTypes).get(wish.MaterialTypeID ?? '') ?? throwRefusal('请选择材料分类')
  if (parseTime(wish.PlanDate) === null) throwRefusal('请先选择计划进场日期')
  // Empty parts are dropped: "a,,b" gives a and b and is stored as "a,b". An ID without an account
  // refuses the whole request below.
  const copied = (wish.CcAccountStr ?? '').split(',').filter(Boolean)
  // Only the fields listed here pass from the request to the record. Status, log and creator can't
  // be set this way.
  return {
    MaterialTypeID: type.MaterialTypeID,
    MaterialTypeName: type.MaterialTypeName,
    UsePart: wish.UsePart ?? null,
    PlanDate: wish.PlanDate!,
    SupplyCategoryType:
      [1, 2, 3].find((kind) => kind === Number(wish.SupplyCategoryType)) ?? throwRefusal('请选择供货类别'),
    CcAccountStr: copied.join(),
    CcAccountNameStr: copied
      .map((id) => store.whole.table(accounts).get(id)?.UserName ?? throwRefusal('抄送人不存在'))
      .join(),
    ...supervisorOf(call, wish),
    ...acceptorOf(call, wish, isFollowed),
  }
}

export function applyForMaterial(
  call: SignedCall,
  { MaterialAcceptance: wish, MaterialAcceptanceItemList: lines }: MaterialApplication,
): string {
  // The exclamation mark relies on the ID being the one that the first attempt returned after
  // storing the record.
  const recordOf = (id: string) => call.store.table(materialAcceptances).get(id)!
  return performOnce(
    call,
    'material',
    () => {
      const project = call.store.table(projects).get(wish.ProjectID ?? '')
      if (!project) throwRefusal('该项目不存在')
      // A missing `IsAcceptance` counts as true, so the acceptor may be left out only if the
      // request says false explicitly.
      const application = {
        ...applicationOf(call, wish, wish.IsAcceptance !== false),
        ...recipientOf(call, wish, project.ProID),
        ItemList: linesOf(call, lines),
        Supply: 1,
      }
      // The name is computed from the checked application, because it needs the type name, the
      // lines and the supply number.
      const record = call.store.table(materialAcceptances).put({
        ...application,
        MaterialAcceptanceID: randomUUID(),
        AcceptanceName: createMaterialAcceptanceName(application),
        ProjectID: project.ProID,
        ProName: project.ProName,
        DeliveryNoteID: NO_ID,
        IsAcceptance: wish.IsAcceptance !== false,
        ...createInitialMaterialFields(call),
      })
      notifyMaterialPeople(call, record, '材料进场申请')
      return record.MaterialAcceptanceID
    },
    {
      // A new record has an empty log, so 0 makes any step taken since then count as later.
      describeLaterStep: (id, hasChanged) => hasChanged && describeLaterMaterialStep(call, recordOf(id), 0),
      correct: (id) => correct(call, recordOf(id), wish, lines),
    },
  )
}

const editedBy = ({
  asker: {
    account: { ID, UserName },
  },
}: SignedCall) => ({ ID, UserName, time: timeWithDashes() })

/**
 * Whether an acceptor is needed follows the stored `IsAcceptance`, not the request. After the
 * arrival the recipient's fields are left out of the changes, so the stored ones remain.
 */
function correct(call: SignedCall, record: MaterialAcceptance, wish: Wish, lines: readonly MaterialAcceptanceItem[]) {
  const changes = {
    ...applicationOf(call, wish, record.IsAcceptance),
    ...(record.Status === ARRIVAL && recipientOf(call, wish, record.ProjectID)),
    // The items of a delivery note can't be changed.
    ItemList: isRealId(record.DeliveryNoteID ?? null) ? record.ItemList : linesOf(call, lines, record.ItemList),
  }
  // The stored record is merged in because `changes` has no `Supply`. Without it, the second
  // delivery of a batch would lose the ending "第2批" from its name.
  const changed = call.store.table(materialAcceptances).update(record.MaterialAcceptanceID, {
    ...changes,
    AcceptanceName: createMaterialAcceptanceName({ ...record, ...changes }),
    edited: editedBy(call),
  })
  // Only people who have to act next matter here. While the batch waits for its arrival and no
  // test runs, a new supervisor leaves this text unchanged, so an ordinary edit sends no message.
  const peopleOf = (some: MaterialAcceptance) =>
    findPendingParties(some)
      .map((party) => some[`${party}ID`])
      .join()
  if (isSavingCorrection() || peopleOf(record) !== peopleOf(changed))
    notifyMaterialPeople(call, changed, '材料验收人员已变更')
}

export function updateMaterialApplication(
  call: SignedCall,
  { MaterialAcceptance: wish, MaterialAcceptanceItemList: lines }: MaterialApplication,
) {
  const id = wish.MaterialAcceptanceID ?? ''
  // Reads the table on each call, so the result below is the length of the log after the edit.
  const record = () => call.store.table(materialAcceptances).get(id)!
  return performOnce(
    call,
    `material edit ${id}`,
    () => {
      correct(call, requireMaterialAcceptanceForStep(call, id, 'edit'), wish, lines)
      // This count is the reference for a repeated request: a longer log means that somebody has
      // taken a step since the edit.
      return record().TrackList.length
    },
    {
      describeLaterStep: (steps, hasChanged) => hasChanged && describeLaterMaterialStep(call, record(), steps),
      correct: () => correct(call, requireMaterialAcceptanceForStep(call, id, 'edit'), wish, lines),
    },
  )
}

/** Before the receiving firm confirms the arrival, it chooses the supervisor and the acceptor. */
export function setMaterialAcceptancePersons(call: SignedCall, wish: AcceptancePersons) {
  const { MaterialAcceptanceID: id } = requireMaterialAcceptanceForStep(
    call,
    wish.MaterialAcceptanceID,
    'confirmArrival',
  )
  // The acceptor is required here even if the application could do without one, because
  // `confirmMaterialArrival` refuses a record that lacks either person.
  call.store
    .table(materialAcceptances)
    .update(id, { ...supervisorOf(call, wish), ...acceptorOf(call, wish, true), edited: editedBy(call) })
}
