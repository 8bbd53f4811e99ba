import type { BankCard } from '../../src/services/bankCards'
import type { DeductionRegister } from '../../src/services/deductions'
import type { DeductionBinding } from '../../src/services/outputPayments/records'
import { APPROVAL_DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { throwRefusal, type SignedCall } from '../action'
import { OrgType, NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { incContracts } from './contracts'
import { outputPayments } from './outputPayments'
import { findApprovalFlow, ApprovalFlowStatus } from './workflow/flows'

export interface StoredBankCard extends BankCard {
  BankCardID: string
  OrgID: string
  CreateTime: string
}

export interface StoredDeduction extends DeductionRegister {
  IncContractID: string
  /** ID of the kind of payment from which the owner makes the deduction. */
  PaymentID: string
  CreateTime: string
}

/** A contractor sees only the bank accounts of his firm. Owners and supervisors see all. */
export const bankCards = defineTable<StoredBankCard>(
  'bankCard',
  'BankCardID',
  ({ OrgID }, { isContractor, organisationID }) => !isContractor || OrgID === organisationID,
)
export const deductions = defineTable<StoredDeduction>('deduction', 'DeductionRegisterID', {
  by: 'IncContractID',
  of: incContracts,
})

/**
 * ID of the payment application that uses the deduction, even if it is a draft. `NO_ID` if there is none, or it is
 * void.
 */
function holderOf(store: Store, { OutputPaymentID }: DeductionRegister): string {
  const holder = store.whole.table(outputPayments).get(OutputPaymentID ?? '')
  return holder && holder.Status !== APPROVAL_DOCUMENT_STATUS.VOID ? holder.OutputPaymentID : NO_ID
}

export const findDeductionsOfPayment = (store: Store, OutputPaymentID: string) =>
  store.table(deductions).where({ OutputPaymentID })

interface Wish {
  IncContractID: string
  PaymentID: string
  Remark?: string | null
}

/** All deductions, each with the payment application that uses it. */
export function listDeductions({ content, store }: SignedCall<Wish>) {
  const { IncContractID, PaymentID, Remark } = content
  return store
    .table(deductions)
    .where({ IncContractID, PaymentID })
    .filter((each) => each.Remark.includes(Remark ?? ''))
    .map((each) => ({ ...each, OutputPaymentID: holderOf(store, each) }))
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
}

/**
 * Adds deductions to a payment application or removes them. Throws if another application uses one that is to be added.
 */
export function bindDeductions(store: Store, OutputPaymentID: string, bindings: readonly DeductionBinding[]): void {
  const table = store.table(deductions)
  const contract = store.table(outputPayments).get(OutputPaymentID)?.IncContractID
  const lost = bindings
    .filter(({ IsDeleted }) => !IsDeleted)
    .flatMap(({ DeductionRegisterID }) => table.get(DeductionRegisterID) ?? [])
    .filter((each) => ![NO_ID, OutputPaymentID].includes(holderOf(store, each)))
  if (lost.length) throwRefusal(`扣款${lost.map(({ Remark }) => `“${Remark}”`).join('')}已被其他付款申请关联`)
  for (const { DeductionRegisterID, IsDeleted } of bindings) {
    const deduction = table.get(DeductionRegisterID)
    if (!deduction) {
      if (IsDeleted) continue
      return throwRefusal('扣款登记不存在')
    }
    if (IsDeleted) {
      if (holderOf(store, deduction) === OutputPaymentID) table.update(DeductionRegisterID, { OutputPaymentID: NO_ID })
      continue
    }
    if (deduction.IncContractID !== contract) throwRefusal(`扣款“${deduction.Remark}”不属于此合同`)
    table.update(DeductionRegisterID, { OutputPaymentID })
  }
}

/**
 * Removes all deductions from a payment application. Needed when it is sent again: the phone doesn't know which ones
 * its first attempt has added.
 */
export function removeDeductionsFromPayment(store: Store, OutputPaymentID: string): void {
  for (const { DeductionRegisterID } of findDeductionsOfPayment(store, OutputPaymentID)) {
    store.table(deductions).update(DeductionRegisterID, { OutputPaymentID: NO_ID })
  }
}

/** Changes the deductions of applications under approval. Only the owner's approver whose turn it is may do that. */
export function changeDeductionsAsApprover({ content, store, asker }: SignedCall<DeductionBinding[]>): void {
  for (const id of new Set(content.map(({ OutputPaymentID }) => OutputPaymentID ?? ''))) {
    const flow = findApprovalFlow(store, id)
    const hasTurn = flow?.Status === ApprovalFlowStatus.running && flow.CurrentAccountID === asker.account.ID
    if (!hasTurn || asker.organisation.OrgType !== OrgType.owner) throwRefusal('只有当前审批的甲方人员可以调整扣款')
    bindDeductions(
      store,
      id,
      content.filter(({ OutputPaymentID }) => OutputPaymentID === id),
    )
  }
}
