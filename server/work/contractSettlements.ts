import { randomUUID } from 'node:crypto'
import type {
  ContractSettlement,
  SettlementBody,
  SettlementFilter,
  SettlementModel,
} from '../../src/services/contractSettlements/records'
import { throwRefusal, type SignedCall } from '../action'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import {
  parseAmounts,
  checkDeclaredFields,
  type DeclaredRow,
  listDeclaredDocuments,
  canSeeDeclaredDocument,
} from './workflow/declared'
import { requireEditableByAsker, saveApprovalDocument, saveApprovalFlow } from './workflow/saving'

export type StoredSettlement = ContractSettlement & DeclaredRow & { ContractSettlementID: string }

export const settlements = defineTable<StoredSettlement>('settlement', 'ContractSettlementID', canSeeDeclaredDocument)

const TYPE = 5

const settlementOf = (store: Store, id: string) => store.table(settlements).get(id) ?? throwRefusal('合同结算不存在')

export function saveSettlement(call: SignedCall<SettlementBody>): string {
  const { ContractSettlementID, Status } = call.content.ContractSettlementModel
  return saveApprovalDocument(call, 'settlement', ContractSettlementID, Status, (id, again) =>
    keepSettlement(call, id, again),
  )
}

function keepSettlement(call: SignedCall<SettlementBody>, knownID: string | undefined, again = false): string {
  const {
    content: { ContractSettlementModel: settlement, TaxDetailList, WorkFlowModel },
    store,
  } = call
  const storedSettlement = knownID ? settlementOf(store, knownID) : null
  const id = storedSettlement?.ContractSettlementID ?? randomUUID()
  if (!again) requireEditableByAsker(call, id)
  store.table(settlements).put({
    ...storedSettlement,
    ...settlement,
    ...parseAmounts(settlement, 'DeclaredAmount', 'ProgressAmount'),
    ...checkDeclaredFields(call, settlement, TaxDetailList, storedSettlement),
    ContractSettlementID: id,
    ProvisionalAmount: storedSettlement?.ProvisionalAmount ?? 0,
  })
  saveApprovalFlow(call, TYPE, id, Number(settlement.Status), WorkFlowModel, again)
  return id
}

export function readSettlementModel(store: Store, id: string): SettlementModel {
  const { taxLines, ...ContractSettlementModel } = settlementOf(store, id)
  return { ContractSettlementModel, ContractSettlementID: id, TaxDetailList: taxLines }
}

export function listSettlements(call: SignedCall<SettlementFilter>) {
  const { KeyWord, SettlementTypeID } = call.content
  return listDeclaredDocuments(
    call,
    settlements,
    (each) =>
      (!KeyWord || each.ContractName?.includes(KeyWord)) &&
      (!SettlementTypeID || each.SettlementTypeID === SettlementTypeID),
  )
}
