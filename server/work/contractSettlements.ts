import { randomUUID } from 'node:crypto'
import type {
  ContractSettlement, SettlementBody, SettlementFilter, SettlementModel,
} from '../../src/services/contractSettlements/records'
import { DOCUMENT_STATUS, type TaxLine } from '../../src/services/workflow/records'
import { paged, readTime, refuse, type SignedCall, slashTime } from '../action'
import { once } from '../company/receipts'
import { without } from '../company/lists'
import { projects } from '../company/records'
import { parameterExts } from '../dictionaries/records'
import type { Store } from '../store/store'
import { defineTable, type Viewer } from '../store/table'
import { incContracts } from './contracts'
import { checkAuthor, isStillHis, saveFlow } from './workflow/engine'
import { flows, isOverdue } from './workflow/flows'

export type StoredSettlement = ContractSettlement & Required<Pick<ContractSettlement, 'ContractSettlementID' | 'Status' | 'CreaterID'>> & {
  ProID: string
  CreateTime: string
  taxLines: TaxLine[]
}

/** Whoever sees the contract sees its settlement; before one is chosen, its author. */
const seesSettlement = ({ IncContractID, CreaterID }: StoredSettlement, { accountID, sees }: Viewer) =>
  (IncContractID ? sees(incContracts, IncContractID) : CreaterID === accountID)

export const settlements = defineTable<StoredSettlement>('settlement', 'ContractSettlementID', seesSettlement)

const TYPE = 5
const { DRAFT } = DOCUMENT_STATUS

const settlementOf = (store: Store, id: string) => store.table(settlements).get(id) ?? refuse('合同结算不存在')

export const saveSettlement = (call: SignedCall<SettlementBody>): string =>
  once(call, 'settlement', undefined, () => keepSettlement(call, call.content.ContractSettlementModel.ContractSettlementID),
    id => { if (isStillHis(call, id)) keepSettlement(call, id, true) })

function keepSettlement(call: SignedCall<SettlementBody>, knownID: string | undefined, again = false): string {
  const { content: { ContractSettlementModel: sent, TaxDetailList, WorkFlowModel }, store, asker } = call
  const known = knownID ? settlementOf(store, knownID) : null
  const id = known?.ContractSettlementID ?? randomUUID()
  if (!again) checkAuthor(call, id)
  const { ProID } = store.whole.table(projects).get(sent.ProID ?? '') ?? refuse('项目不存在')
  if (sent.IncContractID && store.table(incContracts).get(sent.IncContractID)?.ProID !== ProID) refuse('合同不属于当前项目')
  store.table(settlements).put({
    ...known, ...sent, ProID, ContractSettlementID: id, Status: known?.Status ?? DRAFT,
    CreaterID: known?.CreaterID ?? asker.account.ID, CreateTime: known?.CreateTime ?? slashTime(),
    ProvisionalAmount: known?.ProvisionalAmount ?? 0,
    taxLines: (TaxDetailList ?? []).filter(({ IsDeleted }) => !IsDeleted)
      .map(line => ({ ...line, TaxDetailID: line.TaxDetailID ?? randomUUID() })),
  })
  saveFlow(call, TYPE, id, Number(sent.Status), WorkFlowModel, again)
  return id
}

export function settlementModel(store: Store, id: string): SettlementModel {
  const { taxLines, ...ContractSettlementModel } = settlementOf(store, id)
  return { ContractSettlementModel, ContractSettlementID: id, TaxDetailList: taxLines }
}

/** The type may be named by its entry or by its value. */
function namesType(store: Store, { SettlementTypeID }: StoredSettlement, wanted: string): boolean {
  return SettlementTypeID === wanted || store.table(parameterExts).get(wanted)?.ParameterExtValue === SettlementTypeID
}

export function listSettlements({ content, page, store, asker }: SignedCall<SettlementFilter>) {
  const { ProID, KeyWord, SettlementTypeID, DeclareTimeStart, DeclareTimeEnd, Status, ...limit } = content
  const running = new Map(store.table(flows).all().map(flow => [flow.BusinessTableID, flow]))
  const isWithin = (time: number) =>
    time >= (readTime(DeclareTimeStart) ?? 0) && time <= (readTime(DeclareTimeEnd) ?? Infinity)
  const found = store.table(settlements).where({ ProID }).filter(each =>
    (each.Status !== DRAFT || each.CreaterID === asker.account.ID)
    && (!KeyWord || each.ContractName?.includes(KeyWord))
    && (!SettlementTypeID || namesType(store, each, SettlementTypeID))
    && (!Status || each.Status === Number(Status)) && isWithin(readTime(each.DeclareTime) ?? 0))
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
  const { Items, ...rest } = paged(found, page)
  return {
    ...rest,
    Items: Items.map(each => {
      const flow = running.get(each.ContractSettlementID)
      return { ...without(each, 'taxLines'), IsOver: Boolean(flow && isOverdue(flow, limit)) }
    }),
  }
}
