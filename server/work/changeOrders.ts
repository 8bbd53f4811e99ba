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

const contractsOf = (store: Store, { IncContractID }: Pick<ChangeNotice, 'IncContractID'>) =>
  (IncContractID ?? '').split(',').flatMap((id) => store.whole.table(incContracts).get(id) ?? [])

/** Removes the fields `own`, which only the server may set. */
function contentOf<Row extends object>(sent: Row, ...own: (keyof Row | 'IsOver')[]): Row {
  return Object.fromEntries(Object.entries(sent).filter(([field]) => !own.includes(field as keyof Row))) as Row
}

const linesOf = <Line extends { IsDeleted?: number | null }>(
  key: keyof Line,
  sent: readonly Line[] | undefined,
): Line[] =>
  (sent ?? []).filter((line) => !line.IsDeleted).map((line) => ({ ...line, [key]: line[key] ?? randomUUID() }))

export function saveChangeNotice(call: SignedCall<ChangeNoticeRequest>): string {
  const { EngineeringContactID, Status } = call.content.EngineeringContactModel
  return saveApprovalDocument(call, 'notice', EngineeringContactID, Status, (id, again) => keepNotice(call, id, again))
}

function keepNotice(call: SignedCall<ChangeNoticeRequest>, knownID: string | undefined, again = false): string {
  const {
    content: { EngineeringContactModel: sent, TaxDetailList, WorkFlowModel },
    store,
    asker,
  } = call
  const known = knownID ? noticeOf(store, knownID) : null
  const id = known?.EngineeringContactID ?? randomUUID()
  if (!again) requireEditableByAsker(call, id)
  const { ProID } = store.whole.table(projects).get(sent.ProID ?? '') ?? throwRefusal('项目不存在')
  for (const { IncContractID } of contractsOf(store, sent)) {
    if (store.table(incContracts).get(IncContractID)?.ProID !== ProID) throwRefusal('合同不属于当前项目')
  }
  store.table(changeNotices).put({
    ...known,
    ...contentOf(sent, 'Status', 'CreaterID', 'CreateTime', 'ChangeNo', 'IsOver'),
    ProID,
    EngineeringContactID: id,
    Status: known?.Status ?? DRAFT,
    CreaterID: known?.CreaterID ?? asker.account.ID,
    ChangeNo: known?.ChangeNo ?? nextNumber(store, changeNotices, sent.ChangeType === SITE_VISA ? 'XCQZ' : 'SJBG'),
    CreateTime: known?.CreateTime ?? timeWithSlashes(),
    taxLines: linesOf('TaxDetailID', TaxDetailList),
  })
  saveApprovalFlow(call, sent.ChangeType === SITE_VISA ? 1 : 6, id, Number(sent.Status), WorkFlowModel, again)
  return id
}

const nextNumber = (store: Store, table: typeof changeNotices | typeof changeCompletions, prefix: string) =>
  `${prefix}-${timeWithSlashes().slice(0, 4)}-${String(store.whole.table(table as typeof changeNotices).all().length + 1).padStart(4, '0')}`

const noticeOf = (store: Store, id: string) => store.table(changeNotices).get(id) ?? throwRefusal('变更单不存在')
const completionOf = (store: Store, id: string) =>
  store.table(changeCompletions).get(id) ?? throwRefusal('完工确认单不存在')

const noticeContracts = (store: Store, notice: Pick<ChangeNotice, 'IncContractID'>) =>
  contractsOf(store, notice).map(({ IncContractID, ContractName, PartyBName }) => ({
    IncContractID,
    ContractName,
    PartyBName,
  }))

export function readChangeNoticeModel(store: Store, id: string): ChangeNoticeModel {
  const { taxLines, ...Contact } = noticeOf(store, id)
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
    const [known] = store.table(contractorInstructions).where({ EngineeringContactID, IncContractID })
    return store.table(contractorInstructions).put({
      EngineeringContact_SynergyCommandID: known?.EngineeringContact_SynergyCommandID ?? randomUUID(),
      EngineeringContactID,
      ...contract,
      Content: Content ?? '',
    })
  })
}

/** Creates one order for each contract of an approved notice. */
export function issueSynergyCommands(store: Store, notice: StoredNotice): void {
  const { EngineeringContactID, ProID, ProName } = notice
  const entries = store.whole.table(contractorInstructions).where({ EngineeringContactID })
  const [supervisor] = store.whole.table(participants).where({ ProID, OrgType: OrgType.supervisor })
  const flow = findApprovalFlow(store, EngineeringContactID)
  const time = flow?.log.at(-1)?.LogTime ?? timeWithSlashes()
  contractsOf(store, notice).forEach(({ IncContractID, ContractName, PartyBID, PartyBName }, index) => {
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

export const calculateBillAmount = (
  lines: readonly CompletionBillLine[],
  quantity: 'EntryNumber' | 'ReceiptNumber',
): number => sumOfDecimals(lines.map((line) => productOfDecimals(line[quantity], line.UnitPrice) ?? 0)) ?? 0

const isMore = ({ EntryNumber }: CompletionBillLine, found: CompletionBillLine['ReceiptNumber']) =>
  found !== null && found !== '' && Number(found) > Number(EntryNumber)

function checkOrder(store: Store, id: string, sent: ChangeCompletion): void {
  const isDraft = Number(sent.Status) === DRAFT
  if (isDraft && !sent.SynergyCommandID) return
  const order = store.table(synergyCommands).get(sent.SynergyCommandID ?? '') ?? throwRefusal('指令单不存在')
  if (isDraft) return
  if (order.EngineeringContactID !== sent.EngineeringContactID) throwRefusal('指令单不属于此变更单')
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
const isSameBill = (known: StoredCompletion, sent: readonly CompletionBillLine[]) => {
  const declared = (lines: readonly CompletionBillLine[]) => lines.map(comparableBillLineText).join('\n')
  return declared(known.items) === declared(sent.filter(({ IsDeleted }) => !IsDeleted))
}

/**
 * Saves `ReceiptNumber` and `ReceiptContent` of each line if the approver belongs to the owner. Throws if the declared
 * fields of the lines differ from the stored ones.
 */
function verify(call: SignedCall<ChangeCompletionRequest>, known: StoredCompletion): void {
  const {
    store,
    asker,
    content: { CompleteItemList },
  } = call
  const flow = findApprovalFlow(store, known.EngineeringCompleteID)
  if (flow?.CurrentAccountID !== asker.account.ID) throwRefusal('当前不是您的审批环节，请刷新')
  if (!isSameBill(known, CompleteItemList)) throwRefusal('工程量清单已被修改，请重新打开后核实')
  if (asker.organisation.OrgType !== OrgType.owner) return
  const sent = new Map(CompleteItemList.map((line) => [line.EngineeringCompleteItemID, line]))
  const items = known.items.map((line) => {
    const { ReceiptNumber = line.ReceiptNumber, ReceiptContent = line.ReceiptContent } =
      sent.get(line.EngineeringCompleteItemID) ?? {}
    if (isMore(line, ReceiptNumber)) throwRefusal('核实工程量不能大于申报工程量')
    return { ...line, ReceiptNumber, ReceiptContent }
  })
  store
    .table(changeCompletions)
    .update(known.EngineeringCompleteID, { items, ConfirmAmount: calculateBillAmount(items, 'ReceiptNumber') })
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
  known: readonly CompletionBillLine[] = [],
): { items: CompletionBillLine[]; isSame: boolean } {
  const before = new Map(known.map((line) => [line.EngineeringCompleteItemID, line]))
  const pairs = items.map((line) => {
    const seen = before.get(line.EngineeringCompleteItemID)
    return { line, seen: seen && comparableBillLineText(seen) === comparableBillLineText(line) ? seen : null }
  })
  return {
    items: pairs.map(({ line, seen }) => ({
      ...line,
      ReceiptNumber: seen?.ReceiptNumber ?? null,
      ReceiptContent: seen?.ReceiptContent ?? null,
    })),
    isSame: items.length === known.length && pairs.every(({ seen }) => seen),
  }
}

function keepCompletion(call: SignedCall<ChangeCompletionRequest>, knownID: string | undefined, again = false): string {
  const {
    content: { CompleteModel: sent, CompleteItemList, WorkFlowModel },
    store,
    asker,
  } = call
  const known = knownID ? completionOf(store, knownID) : null
  const id = known?.EngineeringCompleteID ?? randomUUID()
  const flow = known && findApprovalFlow(store, id)
  if (known && flow && flow.Status === ApprovalFlowStatus.running && flow.CreaterID !== asker.account.ID) {
    verify(call, known)
    return id
  }
  if (!again) requireEditableByAsker(call, id)
  const notice = noticeOf(store, sent.EngineeringContactID ?? '')
  const isSubmitted = Number(sent.Status) !== DRAFT
  checkOrder(store, id, sent)
  // Before a decision, the detail page saves the completion without approval fields: the stored ones then stay.
  const hasApprovalFields = WorkFlowModel.WorkFlowNodeList !== undefined
  const { items, isSame } = withFindings(linesOf('EngineeringCompleteItemID', CompleteItemList), known?.items)
  store.table(changeCompletions).put({
    ...known,
    ...contentOf(sent, 'Status', 'CreaterID', 'CompleteNo', 'ConfirmAmount'),
    ProID: notice.ProID,
    EngineeringCompleteID: id,
    Status: known?.Status ?? DRAFT,
    CreaterID: known?.CreaterID ?? asker.account.ID,
    CompleteNo: known?.CompleteNo ?? nextNumber(store, changeCompletions, 'WGQR'),
    CreateTime: known?.CreateTime ?? timeWithSlashes(),
    items,
    ConfirmAmount: isSame ? known?.ConfirmAmount : 0,
  })
  if (isSubmitted && sent.SynergyCommandID) {
    store.whole.table(synergyCommands).update(sent.SynergyCommandID, { IsSubmitComplete: 0 })
  }
  if (hasApprovalFields)
    saveApprovalFlow(call, notice.ChangeType === SITE_VISA ? 2 : 7, id, Number(sent.Status), WorkFlowModel, again)
  return id
}

export function readChangeCompletionModel(store: Store, id: string): ChangeCompletionModel {
  const { items, ...CompleteModel } = completionOf(store, id)
  const notice = noticeOf(store, CompleteModel.EngineeringContactID ?? '')
  const order = store.table(synergyCommands).get(CompleteModel.SynergyCommandID ?? '')
  return {
    CompleteModel,
    ChangeName: notice.ChangeName ?? '',
    ItemList: items,
    CommonInfos: readApprovalFields(store, id),
    IncContractList: noticeContracts(store, order ?? notice),
  }
}
