import type { BankCard } from '../../src/services/bankCards'
import type { DeductionRegister } from '../../src/services/deductions'
import type { DeductionBinding } from '../../src/services/outputPayments/records'
import { DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { refuse, type SignedCall } from '../action'
import { OrgType, zeroId } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { incContracts } from './contracts'
import { outputPayments } from './outputPayments'
import { flowOf, FlowStatus } from './workflow/flows'

export interface StoredCard extends BankCard {
  BankCardID: string
  OrgID: string
  CreateTime: string
}

export interface StoredDeduction extends DeductionRegister {
  IncContractID: string
  /** For which kind of payment the owner has registered it. */
  PaymentID: string
  CreateTime: string
}

/** A firm sees its own accounts, the owner and the supervisor see all. */
export const bankCards = defineTable<StoredCard>(
  'bankCard',
  'BankCardID',
  ({ OrgID }, { isOfFirm, organisationID }) => !isOfFirm || OrgID === organisationID,
)
export const deductions = defineTable<StoredDeduction>('deduction', 'DeductionRegisterID', {
  by: 'IncContractID',
  of: incContracts,
})

/** The application that holds a deduction, be it a draft; a void one holds none. */
function holderOf(store: Store, { OutputPaymentID }: DeductionRegister): string {
  const holder = store.whole.table(outputPayments).get(OutputPaymentID ?? '')
  return holder && holder.Status !== DOCUMENT_STATUS.VOID ? holder.OutputPaymentID : zeroId
}

export const deductionsOf = (store: Store, OutputPaymentID: string) =>
  store.table(deductions).where({ OutputPaymentID })

interface Wish {
  IncContractID: string
  PaymentID: string
  OutputPaymentID: string | null
  Remark?: string | null
}

/** Those that nobody holds, and the application's own. */
export function listDeductions({ content, store }: SignedCall<Wish>) {
  const { IncContractID, PaymentID, OutputPaymentID, Remark } = content
  return store
    .table(deductions)
    .where({ IncContractID, PaymentID })
    .filter((each) => each.Remark.includes(Remark ?? ''))
    .map((each) => ({ ...each, OutputPaymentID: holderOf(store, each) }))
    .filter((each) => [zeroId, OutputPaymentID].includes(each.OutputPaymentID))
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
}

/** Gives deductions to an application, or takes them from it. */
export function bindDeductions(store: Store, OutputPaymentID: string, sent: readonly DeductionBinding[]): void {
  const table = store.table(deductions)
  const contract = store.table(outputPayments).get(OutputPaymentID)?.IncContractID
  const lost = sent
    .filter(({ IsDeleted }) => !IsDeleted)
    .flatMap(({ DeductionRegisterID }) => table.get(DeductionRegisterID) ?? [])
    .filter((each) => ![zeroId, OutputPaymentID].includes(holderOf(store, each)))
  if (lost.length) refuse(`扣款${lost.map(({ Remark }) => `“${Remark}”`).join('')}已被其他付款申请关联`)
  for (const { DeductionRegisterID, IsDeleted } of sent) {
    const deduction = table.get(DeductionRegisterID)
    if (!deduction) {
      if (IsDeleted) continue
      return refuse('扣款登记不存在')
    }
    if (IsDeleted) {
      if (holderOf(store, deduction) === OutputPaymentID) table.update(DeductionRegisterID, { OutputPaymentID: zeroId })
      continue
    }
    if (deduction.IncContractID !== contract) refuse(`扣款“${deduction.Remark}”不属于此合同`)
    table.update(DeductionRegisterID, { OutputPaymentID })
  }
}

/** For an application that comes again: its phone never heard what the first attempt has bound. */
export function releaseDeductions(store: Store, OutputPaymentID: string): void {
  for (const { DeductionRegisterID } of deductionsOf(store, OutputPaymentID)) {
    store.table(deductions).update(DeductionRegisterID, { OutputPaymentID: zeroId })
  }
}

/** On an application under approval, by the owner's approver whose turn it is. */
export function changeDeductions({ content, store, asker }: SignedCall<DeductionBinding[]>): void {
  for (const id of new Set(content.map(({ OutputPaymentID }) => OutputPaymentID ?? ''))) {
    const flow = flowOf(store, id)
    const hasTurn = flow?.Status === FlowStatus.running && flow.CurrentAccountID === asker.account.ID
    if (!hasTurn || asker.organisation.OrgType !== OrgType.owner) refuse('只有当前审批的甲方人员可以调整扣款')
    bindDeductions(
      store,
      id,
      content.filter(({ OutputPaymentID }) => OutputPaymentID === id),
    )
  }
}
