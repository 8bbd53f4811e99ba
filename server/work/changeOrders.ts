/*
 * Stores change notices, the orders issued for their contracts and the completions declared for
 * these orders. Both save functions hand a callback to `saveApprovalDocument`; it checks the
 * request, writes the row and then passes the approval fields to `saveApprovalFlow`. Orders link
 * the two documents: `issueSynergyCommands` makes them from a notice, and a submitted completion
 * must name one. `store.table` gives the asker's view and `store.whole` the full table, so the
 * choice between them is part of each rule here.
 */
import { randomUUID } from 'node:crypto'
import {
  type CompletionBillLine,
  type ChangeNotice,
  type ChangeCompletion,
  type ChangeCompletionRequest,
  type ChangeCompletionModel,
  type OwnerInstruction,
  type ChangeNoticeRequest,
  type ChangeNoticeModel,
  SITE_VISA,
  type SynergyCommand,
  SYNERGY_COMMAND_STATUS,
} from '../../src/services/changeOrders/records'
import { comparableBillLineText } from '../../src/services/changeOrders/declared'
import { APPROVAL_DOCUMENT_STATUS, type TaxLine } from '../../src/services/workflow/records'
import { productOfDecimals, sumOfDecimals } from '../../src/utils/decimals'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { accounts, OrgType, participants, projects, sampleId, NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { defineTable, type Viewer } from '../store/table'
import { incContracts } from './contracts'
import { readApprovalFields, findApprovalFlow, ApprovalFlowStatus } from './workflow/flows'
import { requireEditableByAsker, saveApprovalDocument, saveApprovalFlow } from './workflow/saving'

/**
 * A row as the table holds it: the key is required, and so are status, project, author and time,
 * which the save functions fill in.
 */
type Stored<Row, Key extends keyof Row> = Row &
  Required<Pick<Row, Key>> & {
    Status: number
    ProID: string
    CreaterID: string
    CreateTime: string
  }

export type StoredNotice = Stored<ChangeNotice, 'EngineeringContactID'> & { taxLines: TaxLine[] }
export type StoredCompletion = Stored<ChangeCompletion, 'EngineeringCompleteID'> & { items: CompletionBillLine[] }

/** Users who may see one of the contracts see the notice; while no contract is chosen, only its author does. */
function seesNotice({ IncContractID, CreaterID }: StoredNotice, { accountID, sees }: Viewer): boolean {
  // The field can name several contracts: 'a,b' gives two, and seeing one of them is enough.
  const contracts = (IncContractID ?? '').split(',').filter(Boolean)
  return contracts.length ? contracts.some((id) => sees(incContracts, id)) : CreaterID === accountID
}

export const changeNotices = defineTable<StoredNotice>('changeNotice', 'EngineeringContactID', seesNotice)
export const contractorInstructions = defineTable<Required<OwnerInstruction>>(
  'instruction',
  'EngineeringContact_SynergyCommandID',
  {
    by: 'EngineeringContactID',
    of: changeNotices,
  },
)
/** The orders that follow from approved notices. A contractor sees only those for his own contracts. */
export const synergyCommands = defineTable<SynergyCommand>('synergyCommand', 'SynergyCommandID', {
  by: 'IncContractID',
  of: incContracts,
})

/** While no order is chosen, only the author sees the completion. */
const seesCompletion = ({ SynergyCommandID, CreaterID }: StoredCompletion, { accountID, sees }: Viewer): boolean =>
  SynergyCommandID ? sees(synergyCommands, SynergyCommandID) : CreaterID === accountID

export const changeCompletions = defineTable<StoredCompletion>('completion', 'EngineeringCompleteID', seesCompletion)

const { DRAFT } = APPROVAL_DOCUMENT_STATUS

/**
 * Also finds contracts that the asker can't see. An ID without a contract yields an empty array
 * and so disappears from the result.
 */
const contractsOf = (store: Store, { IncContractID }: Pick<ChangeNotice, 'IncContractID'>) =>
  (IncContractID ?? '').split(',').flatMap((id) => store.whole.table(incContracts).get(id) ?? [])

/** Removes the fields `own`, which only the server may set. */
function contentOf<Row extends object>(row: Row, ...own: (keyof Row | 'IsOver')[]): Row {
  // The fields are left out rather than set to undefined, since undefined would overwrite a stored
  // value when the result is spread over it.
  return Object.fromEntries(Object.entries(row).filter(([field]) => !own.includes(field as keyof Row))) as Row
}

/**
 * Drops lines marked as deleted and gives a line without an ID a random one. Known lines keep
 * their ID, by which later saves find them again.
 */
const linesOf = <Line extends { IsDeleted?: number | null }>(
  key: keyof Line,
  lines: readonly Line[] | undefined,
): Line[] =>
  (lines ?? []).filter((line) => !line.IsDeleted).map((line) => ({ ...line, [key]: line[key] ?? randomUUID() }))

export function saveChangeNotice(call: SignedCall<ChangeNoticeRequest>): string {
  const { EngineeringContactID, Status } = call.content.EngineeringContactModel
  return saveApprovalDocument(call, 'notice', EngineeringContactID, Status, (id, again) => keepNotice(call, id, again))
}

/**
 * Writes the notice and returns its ID, which is new if `knownID` is undefined. `again` skips the
 * check that the asker may edit, and is passed on to `saveApprovalFlow`.
 */
function keepNotice(call: SignedCall<ChangeNoticeRequest>, knownID: string | undefined, again = false): string {
  const {
    content: { EngineeringContactModel: notice, TaxDetailList, WorkFlowModel },
    store,
    asker,
  } = call
  // Looks in the asker's view, so a notice that he can't see is refused like one that doesn't
  // exist.
  const storedNotice = knownID ? noticeOf(store, knownID) : null
  const id = storedNotice?.EngineeringContactID ?? randomUUID()
  if (!again) requireEditableByAsker(call, id)
  const { ProID } = store.whole.table(projects).get(notice.ProID ?? '') ?? throwRefusal('项目不存在')
  for (const { IncContractID } of contractsOf(store, notice)) {
    // Uses the asker's view on purpose: a contract outside it gives undefined here and is refused
    // like one of another project.
    if (store.table(incContracts).get(IncContractID)?.ProID !== ProID) throwRefusal('合同不属于当前项目')
  }
  // The sequence matters: stored row, sent content, then the fields that the server decides. A new
  // notice is written as a draft whatever status was sent; the sent one goes to
  // `saveApprovalFlow`.
  store.table(changeNotices).put({
    ...storedNotice,
    ...contentOf(notice, 'Status', 'CreaterID', 'CreateTime', 'ChangeNo', 'IsOver'),
    ProID,
    EngineeringContactID: id,
    Status: storedNotice?.Status ?? DRAFT,
    CreaterID: storedNotice?.CreaterID ?? asker.account.ID,
    ChangeNo:
      storedNotice?.ChangeNo ?? nextNumber(store, changeNotices, notice.ChangeType === SITE_VISA ? 'XCQZ' : 'SJBG'),
    CreateTime: storedNotice?.CreateTime ?? timeWithSlashes(),
    taxLines: linesOf('TaxDetailID', TaxDetailList),
  })
  saveApprovalFlow(call, notice.ChangeType === SITE_VISA ? 1 : 6, id, Number(notice.Status), WorkFlowModel, again)
  return id
}

/**
 * Joins the prefix, the first four characters of the time and a running number. The number counts
 * the whole table, with drafts and both prefixes of notices: after 12 rows comes 0013. Rows have
 * to stay in the table, or a number could be given twice.
 */
const nextNumber = (store: Store, table: typeof changeNotices | typeof changeCompletions, prefix: string) =>
  `${prefix}-${timeWithSlashes().slice(0, 4)}-${String(store.whole.table(table as typeof changeNotices).all().length + 1).padStart(4, '0')}`

const noticeOf = (store: Store, id: string) => store.table(changeNotices).get(id) ?? throwRefusal('变更单不存在')
const completionOf = (store: Store, id: string) =>
  store.table(changeCompletions).get(id) ?? throwRefusal('完工确认单不存在')

/**
 * The contracts may lie outside the asker's view, so a field added here becomes readable for
 * everybody who can open the notice.
 */
const noticeContracts = (store: Store, notice: Pick<ChangeNotice, 'IncContractID'>) =>
  contractsOf(store, notice).map(({ IncContractID, ContractName, PartyBName }) => ({
    IncContractID,
    ContractName,
    PartyBName,
  }))

export function readChangeNoticeModel(store: Store, id: string): ChangeNoticeModel {
  const { taxLines, ...Contact } = noticeOf(store, id)
  // Takes the first completion in the asker's view that is neither a draft nor void. If there is
  // none, the model carries `NO_ID`.
  const completion = store
    .table(changeCompletions)
    .where({ EngineeringContactID: id })
    .find(({ Status }) => Status !== DRAFT && Status !== APPROVAL_DOCUMENT_STATUS.VOID)
  return {
    Contact,
    TaxDetailList: taxLines,
    EngineeringCompleteID: completion?.EngineeringCompleteID ?? NO_ID,
    CommonInfos: readApprovalFields(store, id),
    DeductItemList: [],
    IncContractList: noticeContracts(store, Contact),
  }
}

/**
 * Saves what the owner tells the contractors to do. Throws unless the asker belongs to the owner and has to decide on
 * the notice.
 */
export function saveContractorInstructions(call: SignedCall<OwnerInstruction[]>): OwnerInstruction[] {
  const { content, store, asker } = call
  return content.map((each) => {
    const { EngineeringContactID, IncContractID, Content } = each
    const notice = noticeOf(store, EngineeringContactID)
    const contract = noticeContracts(store, notice).find((known) => known.IncContractID === IncContractID)
    if (!contract) throwRefusal('合同不属于此变更单')
    if (
      asker.organisation.OrgType !== OrgType.owner ||
      findApprovalFlow(store, EngineeringContactID)?.CurrentAccountID !== asker.account.ID
    ) {
      throwRefusal('当前不是您的审批环节，请刷新')
    }
    // An instruction for the same notice and contract keeps its ID, so saving again changes that
    // row instead of adding a second one.
    const [instruction] = store.table(contractorInstructions).where({ EngineeringContactID, IncContractID })
    // The contract's names come from the stored contract and not from the request.
    return store.table(contractorInstructions).put({
      EngineeringContact_SynergyCommandID: instruction?.EngineeringContact_SynergyCommandID ?? randomUUID(),
      EngineeringContactID,
      ...contract,
      Content: Content ?? '',
    })
  })
}

/** Creates one order for each contract of an approved notice. */
export function issueSynergyCommands(store: Store, notice: StoredNotice): void {
  const { EngineeringContactID, ProID, ProName } = notice
  // Reads and writes the full tables, so that the orders don't depend on what the user who
  // triggers them can see.
  const entries = store.whole.table(contractorInstructions).where({ EngineeringContactID })
  const [supervisor] = store.whole.table(participants).where({ ProID, OrgType: OrgType.supervisor })
  const flow = findApprovalFlow(store, EngineeringContactID)
  // All orders of a notice get the same time: that of the last log entry, or the current time if
  // there is none.
  const time = flow?.log.at(-1)?.LogTime ?? timeWithSlashes()
  contractsOf(store, notice).forEach(({ IncContractID, ContractName, PartyBID, PartyBName }, index) => {
    // The number ends with the position of the contract, so the second order of a notice ends in
    // -2. `IsSubmitComplete` starts at 1, and `keepCompletion` sets it to 0 when a completion is
    // submitted.
    store.whole.table(synergyCommands).put({
      SynergyCommandID: sampleId(`order ${EngineeringContactID} ${IncContractID}`),
      EngineeringContactID,
      IncContractID,
      SynergyCommandName: `${notice.ChangeName}指令单`,
      SynergyCommandNo: `ZL-${notice.ChangeNo}-${index + 1}`,
      ProjectName: ProName ?? '',
      ContractName,
      ConstructionUnit: PartyBName,
      SupervisorUnit: supervisor?.OrgName ?? '',
      Operator: store.whole.table(accounts).get(flow?.nodes.at(-1)?.AccountID ?? '')?.UserName ?? '',
      CreateTime: time,
      DownTime: time,
      Status: SYNERGY_COMMAND_STATUS.ISSUED,
      IsSubmitComplete: 1,
      PartyBID,
      PartyBName,
      Content: entries.find((each) => each.IncContractID === IncContractID)?.Content || notice.ChangeContent || '',
    })
  })
}

/**
 * Adds up quantity times unit price: 2 at 10.5 and 3 at 4 give 33. A line whose product can't be
 * formed counts as 0, and so does an empty bill.
 */
export const calculateBillAmount = (
  lines: readonly CompletionBillLine[],
  quantity: 'EntryNumber' | 'ReceiptNumber',
): number => sumOfDecimals(lines.map((line) => productOfDecimals(line[quantity], line.UnitPrice) ?? 0)) ?? 0

/**
 * A quantity that isn't verified yet can't be too large, and an equal one is allowed. Both sides
 * become numbers first, because as texts '9' would be greater than '10'.
 */
const isMore = ({ EntryNumber }: CompletionBillLine, verified: CompletionBillLine['ReceiptNumber']) =>
  verified !== null && verified !== '' && Number(verified) > Number(EntryNumber)

/**
 * A draft may still lack an order, but one that it names must be visible to the asker. A submitted
 * completion needs an order of its own notice that no other submitted completion uses.
 */
function checkOrder(store: Store, id: string, completion: ChangeCompletion): void {
  const isDraft = Number(completion.Status) === DRAFT
  if (isDraft && !completion.SynergyCommandID) return
  const order = store.table(synergyCommands).get(completion.SynergyCommandID ?? '') ?? throwRefusal('指令单不存在')
  if (isDraft) return
  if (order.EngineeringContactID !== completion.EngineeringContactID) throwRefusal('指令单不属于此变更单')
  // Searches the full table, since the other completion may be hidden from the asker. Drafts and
  // void completions don't block the order. Without the comparison with `id`, a completion would
  // block its own next save.
  const other = store.whole
    .table(changeCompletions)
    .all()
    .find(
      (each) =>
        each.SynergyCommandID === order.SynergyCommandID &&
        each.EngineeringCompleteID !== id &&
        ![DRAFT, APPROVAL_DOCUMENT_STATUS.VOID].includes(each.Status as never),
    )
  if (other) throwRefusal('该指令单已发起完工确认')
}

/**
 * Whether the declared lines are still those that the approver has seen: the author may have changed them meanwhile.
 */
const isSameBill = (completion: StoredCompletion, sentLines: readonly CompletionBillLine[]) => {
  // The texts are joined in sequence, so a changed order of lines counts as a difference too.
  // Deleted lines are dropped from the request because `linesOf` has already removed them from the
  // stored ones.
  const declared = (lines: readonly CompletionBillLine[]) => lines.map(comparableBillLineText).join('\n')
  return declared(completion.items) === declared(sentLines.filter(({ IsDeleted }) => !IsDeleted))
}

/**
 * Saves `ReceiptNumber` and `ReceiptContent` of each line if the approver belongs to the owner. Throws if the declared
 * fields of the lines differ from the stored ones.
 */
function verify(call: SignedCall<ChangeCompletionRequest>, completion: StoredCompletion): void {
  const {
    store,
    asker,
    content: { CompleteItemList },
  } = call
  const flow = findApprovalFlow(store, completion.EngineeringCompleteID)
  if (flow?.CurrentAccountID !== asker.account.ID) throwRefusal('当前不是您的审批环节，请刷新')
  if (!isSameBill(completion, CompleteItemList)) throwRefusal('工程量清单已被修改，请重新打开后核实')
  // Approvers from other organisations have passed the checks above by now, but their quantities
  // are ignored.
  if (asker.organisation.OrgType !== OrgType.owner) return
  const linesById = new Map(CompleteItemList.map((line) => [line.EngineeringCompleteItemID, line]))
  // Starts from the stored lines, so that the request can't add lines or change declared fields. A
  // finding that is missing from the request keeps its stored value, while null clears it, since
  // the defaults only replace undefined.
  const items = completion.items.map((line) => {
    const { ReceiptNumber = line.ReceiptNumber, ReceiptContent = line.ReceiptContent } =
      linesById.get(line.EngineeringCompleteItemID) ?? {}
    // With 10 declared, a verified 10 passes and 12 is refused.
    if (isMore(line, ReceiptNumber)) throwRefusal('核实工程量不能大于申报工程量')
    return { ...line, ReceiptNumber, ReceiptContent }
  })
  // Lines and amount are written together, so that the amount fits the verified quantities.
  store
    .table(changeCompletions)
    .update(completion.EngineeringCompleteID, { items, ConfirmAmount: calculateBillAmount(items, 'ReceiptNumber') })
}

export function saveChangeCompletion(call: SignedCall<ChangeCompletionRequest>): string {
  const { EngineeringCompleteID, Status } = call.content.CompleteModel
  return saveApprovalDocument(call, 'completion', EngineeringCompleteID, Status, (id, again) =>
    keepCompletion(call, id, again),
  )
}

/**
 * Adds the owner's verified quantities to the lines that the author sends. A line that the author has changed loses
 * them. `isSame`: no line was added, removed or changed.
 */
function withFindings(
  items: readonly CompletionBillLine[],
  storedLines: readonly CompletionBillLine[] = [],
): { items: CompletionBillLine[]; isSame: boolean } {
  const before = new Map(storedLines.map((line) => [line.EngineeringCompleteItemID, line]))
  // If 8 of 10 declared units were verified and the author now declares 12, the texts differ and
  // the line counts as unseen.
  const pairs = items.map((line) => {
    const seen = before.get(line.EngineeringCompleteItemID)
    return { line, seen: seen && comparableBillLineText(seen) === comparableBillLineText(line) ? seen : null }
  })
  // Findings come from the stored line even if the sent line has its own, so the author can't set
  // them. The comparison of lengths notices removed lines, and `every` notices new or changed
  // ones.
  return {
    items: pairs.map(({ line, seen }) => ({
      ...line,
      ReceiptNumber: seen?.ReceiptNumber ?? null,
      ReceiptContent: seen?.ReceiptContent ?? null,
    })),
    isSame: items.length === storedLines.length && pairs.every(({ seen }) => seen),
  }
}

/**
 * Serves two kinds of users. While the approval runs, anybody but its starter counts as an
 * approver and can only save findings. Everybody else goes through the editing check, unless
 * `again` is set, and then rewrites the whole completion.
 */
function keepCompletion(call: SignedCall<ChangeCompletionRequest>, knownID: string | undefined, again = false): string {
  const {
    content: { CompleteModel: completion, CompleteItemList, WorkFlowModel },
    store,
    asker,
  } = call
  const storedCompletion = knownID ? completionOf(store, knownID) : null
  const id = storedCompletion?.EngineeringCompleteID ?? randomUUID()
  const flow = storedCompletion && findApprovalFlow(store, id)
  // This case has to return before the steps below, which would overwrite the declared content
  // with what the approver sent.
  if (storedCompletion && flow && flow.Status === ApprovalFlowStatus.running && flow.CreaterID !== asker.account.ID) {
    verify(call, storedCompletion)
    return id
  }
  if (!again) requireEditableByAsker(call, id)
  // The notice also decides the project of the completion; a `ProID` in the request is overwritten
  // below.
  const notice = noticeOf(store, completion.EngineeringContactID ?? '')
  const isSubmitted = Number(completion.Status) !== DRAFT
  checkOrder(store, id, completion)
  // Before a decision, the detail page saves the completion without approval fields: the stored ones then stay.
  const hasApprovalFields = WorkFlowModel.WorkFlowNodeList !== undefined
  // `linesOf` runs first, so that deleted lines are gone and new ones have an ID before the
  // comparison with the stored bill.
  const { items, isSame } = withFindings(
    linesOf('EngineeringCompleteItemID', CompleteItemList),
    storedCompletion?.items,
  )
  // The confirmed amount only stays while the bill is unchanged. One changed line sets it back to
  // 0, even if other lines keep their verified quantities, until the owner verifies again.
  store.table(changeCompletions).put({
    ...storedCompletion,
    ...contentOf(completion, 'Status', 'CreaterID', 'CompleteNo', 'ConfirmAmount'),
    ProID: notice.ProID,
    EngineeringCompleteID: id,
    Status: storedCompletion?.Status ?? DRAFT,
    CreaterID: storedCompletion?.CreaterID ?? asker.account.ID,
    CompleteNo: storedCompletion?.CompleteNo ?? nextNumber(store, changeCompletions, 'WGQR'),
    CreateTime: storedCompletion?.CreateTime ?? timeWithSlashes(),
    items,
    ConfirmAmount: isSame ? storedCompletion?.ConfirmAmount : 0,
  })
  // Runs after `checkOrder` has accepted the order for this asker, and therefore may write through
  // the full table.
  if (isSubmitted && completion.SynergyCommandID) {
    store.whole.table(synergyCommands).update(completion.SynergyCommandID, { IsSubmitComplete: 0 })
  }
  if (hasApprovalFields)
    saveApprovalFlow(call, notice.ChangeType === SITE_VISA ? 2 : 7, id, Number(completion.Status), WorkFlowModel, again)
  return id
}

export function readChangeCompletionModel(store: Store, id: string): ChangeCompletionModel {
  // The lines leave the model here, because the answer carries them separately as `ItemList`.
  const { items, ...CompleteModel } = completionOf(store, id)
  const notice = noticeOf(store, CompleteModel.EngineeringContactID ?? '')
  // Not refused if missing, since a draft may have no order yet. The contract list then falls back
  // to all contracts of the notice; with an order, it holds only the one that the order names.
  const order = store.table(synergyCommands).get(CompleteModel.SynergyCommandID ?? '')
  return {
    CompleteModel,
    ChangeName: notice.ChangeName ?? '',
    ItemList: items,
    CommonInfos: readApprovalFields(store, id),
    IncContractList: noticeContracts(store, order ?? notice),
  }
}
