import { randomUUID } from 'node:crypto'
import { PILE_STATUS } from '../../src/services/pileFoundation/records'
import type {
  DeclaredPilesFilter,
  PilingApplyBody,
  PilingApplyFilter,
  PilingApplyItem,
  PilingApplyResponse,
} from '../../src/services/pilingApply/records'
import { APPROVAL_DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { createPagedResult, parseTime, throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { compareNewestFirst, omitFields } from '../company/lists'
import { isSavingCorrection } from '../company/receipts'
import { OrgType, projects } from '../company/records'
import type { Store } from '../store/store'
import { incContracts, type StoredContract } from './contracts'
import {
  findDeclarationsByPile,
  pileCounts,
  createPileModels,
  piles,
  pilingDeclarations,
  type StoredPilingDeclaration,
} from './piles'
import { withdrawDocumentFromApproval } from './workflow/decisions'
import { approvalFlows } from './workflow/flows'
import { requireEditableByAsker, saveApprovalDocument, saveApprovalFlow } from './workflow/saving'

const TYPE = 4
const { APPROVED, DRAFT } = APPROVAL_DOCUMENT_STATUS

const declarationOf = (store: Store, id: string) =>
  store.table(pilingDeclarations).get(id) ?? throwRefusal('桩基申报记录不存在')

/** Returns a test for records whose `ApplyTime` lies in the period. */
const within = (from: string | null, to: string | null) => {
  const [start, end] = [parseTime(from) ?? 0, parseTime(to) ?? Infinity]
  return ({ ApplyTime }: { ApplyTime: string }) => {
    const time = parseTime(ApplyTime) ?? 0
    return time >= start && time <= end
  }
}

function pilesOfContract(store: Store, IncContractID: string, from: string | null, to: string | null, status: number) {
  const found = store.table(piles).where({ IncContractID }).filter(within(from, to))
  return createPileModels(store, found).filter(({ Status }) => Status === status)
}

/** The piles of a declaration. The form of a draft gets all piles that could be declared for its period instead. */
function pilesOfDeclaration(store: Store, declaration: StoredPilingDeclaration, pileStatus: number) {
  const { Status, IncContractID, JobStartDate, JobEndDate } = declaration
  if (Status === DRAFT && pileStatus === PILE_STATUS.UNDECLARED)
    return pilesOfContract(store, IncContractID!, JobStartDate, JobEndDate, PILE_STATUS.UNDECLARED)
  return createPileModels(
    store,
    declaration.piles.flatMap((id) => store.table(piles).get(id) ?? []),
  )
}

/** A declaration with its piles, or the piles of a contract that have the requested status in a period. */
export function readPilingResponse({ content, store }: SignedCall<DeclaredPilesFilter>): PilingApplyResponse {
  const countsOf = (IncContractID: string) => store.table(pileCounts).where({ IncContractID })
  if ('PilingApplyID' in content) {
    const declaration = declarationOf(store, content.PilingApplyID)
    return {
      PilingApplyModel: omitFields(declaration, 'piles', 'values', 'ProID'),
      PilingAcceptanceList: pilesOfDeclaration(store, declaration, Number(content.PilingAcceptanceStatus)),
      PilingApplyDetailList: declaration.values,
      PilingApplyItemList: countsOf(declaration.IncContractID!),
    }
  }
  const { IncContractID, PilingAcceptanceStatus, PilingAcceptanceUpdateTimeStart, PilingAcceptanceUpdateTimeEnd } =
    content
  return {
    PilingApplyModel: null,
    PilingApplyDetailList: [],
    PilingApplyItemList: countsOf(IncContractID),
    PilingAcceptanceList: pilesOfContract(
      store,
      IncContractID,
      PilingAcceptanceUpdateTimeStart,
      PilingAcceptanceUpdateTimeEnd,
      PilingAcceptanceStatus,
    ),
  }
}

/**
 * Throws if a pile belongs to another contract. With `isSent`, also throws if a pile was deleted or is in another
 * declaration.
 */
function checkPiles(store: Store, IncContractID: string, ids: readonly string[], own: string, isSent: boolean): void {
  const declared = findDeclarationsByPile(store, IncContractID)
  for (const id of ids) {
    const pile = store.table(piles).get(id)
    if (!pile && isSent) throwRefusal('有桩基验收记录已被删除，请重新获取')
    if (pile && pile.IncContractID !== IncContractID) throwRefusal(`桩基${pile.PilingNo}不属于所选合同，请重新获取`)
    const holder = declared.get(id)
    if (isSent && holder && holder.PilingApplyID !== own)
      throwRefusal(`桩基${pile!.PilingNo}已在${holder.PilingApplyNo}中申报`)
  }
}

type Count = Pick<PilingApplyItem, 'ImgCount' | 'ItemName' | 'ParameterExtID' | 'ParameterExtName'>

/** Also true for an empty text, which removes the count. */
const isCount = ({ ImgCount }: Count) => /^\d{0,6}$/.test(String(ImgCount))

/**
 * Saves how many piles of a diameter the drawings show. Returns false if the count is set already and the asker doesn't
 * belong to the owner.
 */
function keepCount(
  { store, asker }: SignedCall,
  { IncContractID, ContractName }: StoredContract,
  count: Count,
): boolean {
  const { ItemName, ImgCount, ParameterExtID, ParameterExtName } = count
  const [storedCount] = store.table(pileCounts).where({ IncContractID, ParameterExtID })
  if (storedCount?.ImgCount && asker.organisation.OrgType !== OrgType.owner && !isSavingCorrection()) return false
  store.table(pileCounts).put({
    PilingApplyItemID: storedCount?.PilingApplyItemID ?? randomUUID(),
    ItemName,
    ImgCount,
    IncContractID,
    ContractName,
    ParameterExtID,
    ParameterExtName,
  })
  return true
}

/**
 * Saves a pile count of a contract. Throws unless a declaration for the contract waits for the asker. Only the owner
 * may change a count that is already set.
 */
export function savePileCount(call: SignedCall<PilingApplyItem>): void {
  const { content, store, asker } = call
  const contract = store.table(incContracts).get(content.IncContractID ?? '') ?? throwRefusal('合同不存在')
  const hasTurn = store
    .table(approvalFlows)
    .where({ BusinessType: TYPE, CurrentAccountID: asker.account.ID })
    .some(
      ({ BusinessTableID }) =>
        store.table(pilingDeclarations).get(BusinessTableID)?.IncContractID === contract.IncContractID,
    )
  if (!hasTurn) throwRefusal('当前不是您的审批环节，请刷新')
  if (!isCount(content)) throwRefusal('图纸总桩数应为整数')
  if (!keepCount(call, contract, content)) throwRefusal('图纸总桩数已设置，只有甲方可以修改')
}

function nextNumber(store: Store, IncContractID: string): string {
  const year = `ZJ-${timeWithSlashes().slice(0, 4)}-`
  const numbers = store.whole
    .table(pilingDeclarations)
    .where({ IncContractID })
    .map(({ PilingApplyNo }) => (PilingApplyNo.startsWith(year) ? Number(PilingApplyNo.slice(year.length)) : 0))
  return year + String(numbers.reduce((most, number) => Math.max(most, number), 0) + 1).padStart(3, '0')
}

function keepDeclaration(call: SignedCall<PilingApplyBody>, knownID: string | undefined, again = false): string {
  const { content, store, asker } = call
  const { PilingApplyModel: declaration, PilingApplyDetailList, PilingApplyItemList, WorkFlowModel } = content
  const storedDeclaration = knownID ? declarationOf(store, knownID) : null
  const id = storedDeclaration?.PilingApplyID ?? randomUUID()
  if (!again) requireEditableByAsker(call, id)
  const contract = store.table(incContracts).get(declaration.IncContractID ?? '') ?? throwRefusal('请选择合同')
  const { ProID, ProName } = store.whole.table(projects).get(contract.ProID)!
  if (declaration.ProjectID !== ProID) throwRefusal('合同不属于当前项目')
  const isDraft = !storedDeclaration || storedDeclaration.Status === DRAFT
  if (!isDraft && storedDeclaration.IncContractID !== contract.IncContractID) throwRefusal('提交后不能更改合同')
  const values = PilingApplyDetailList ?? []
  const ids = [...new Set(values.map(({ PilingAcceptanceID }) => PilingAcceptanceID))]
  checkPiles(store, contract.IncContractID, ids, id, !isDraft || Number(declaration.Status) !== DRAFT)
  store.table(pilingDeclarations).put({
    ...storedDeclaration,
    ...declaration,
    PilingApplyID: id,
    PilingApplyNo: storedDeclaration?.PilingApplyNo ?? nextNumber(store, contract.IncContractID),
    Status: storedDeclaration?.Status ?? DRAFT,
    CreaterID: storedDeclaration?.CreaterID ?? asker.account.ID,
    CreateTime: storedDeclaration?.CreateTime ?? timeWithSlashes(),
    ProID,
    ProjectName: ProName,
    piles: ids,
    values,
  })
  // Skips invalid counts instead of refusing the declaration: its author can't correct them in the form.
  for (const count of (PilingApplyItemList ?? []).filter(isCount)) keepCount(call, contract, count)
  saveApprovalFlow(call, TYPE, id, Number(declaration.Status), WorkFlowModel, again)
  return id
}

export function savePilingDeclaration(call: SignedCall<PilingApplyBody>): string {
  const { PilingApplyID, Status } = call.content.PilingApplyModel
  return saveApprovalDocument(call, 'piling', PilingApplyID, Status, (id, again) => keepDeclaration(call, id, again))
}

export const revokePilingDeclaration = (call: SignedCall<string>) =>
  withdrawDocumentFromApproval(call, declarationOf(call.store, call.content).PilingApplyID)

/**
 * One page of the project's declarations that match the filter, the last changed first. A draft is listed for its
 * author only.
 */
export function listPilingDeclarations({ content, page, store, asker }: SignedCall<PilingApplyFilter>) {
  const { ProjectID, Status, CreaterID, KeyWord, ApplyTimeStart, ApplyTimeEnd } = content
  const isWithin = ApplyTimeStart || ApplyTimeEnd ? within(ApplyTimeStart, ApplyTimeEnd) : () => true
  const changed = new Map(
    store
      .table(approvalFlows)
      .where({ BusinessType: TYPE })
      .map((flow) => [flow.BusinessTableID, flow.UpdateTime]),
  )
  const timeOf = ({ PilingApplyID, CreateTime }: StoredPilingDeclaration) => changed.get(PilingApplyID) ?? CreateTime
  const declarations = store
    .table(pilingDeclarations)
    .all()
    .reverse()
    .filter(
      (each) =>
        each.ProID === ProjectID &&
        (each.Status !== DRAFT || each.CreaterID === asker.account.ID) &&
        (!Status || each.Status === Number(Status)) &&
        (!CreaterID || each.CreaterID === CreaterID) &&
        (!KeyWord || [each.ContractName, each.PilingApplyNo].some((text) => text?.includes(KeyWord))) &&
        isWithin(each),
    )
    .sort(compareNewestFirst(timeOf))
  const { Items, ...rest } = createPagedResult(declarations, page)
  return {
    ...rest,
    Items: Items.map((each) => ({ ...omitFields(each, 'piles', 'values', 'ProID'), UpdateTime: timeOf(each) })),
  }
}

/** One page of the approved declarations that a payment for a contract can name, the highest number first. */
export function listApprovedDeclarations({
  content,
  page,
  store,
}: SignedCall<{ IncContractID: string; PilingApplyNo: string | null }>) {
  const { IncContractID, PilingApplyNo } = content
  const approved = store.table(pilingDeclarations).where({ IncContractID, Status: APPROVED })
  const named = approved.filter((each) => each.PilingApplyNo.includes(PilingApplyNo ?? ''))
  return createPagedResult(
    named
      .sort(compareNewestFirst(({ PilingApplyNo }) => PilingApplyNo))
      .map((each) => omitFields(each, 'piles', 'values')),
    page,
  )
}
