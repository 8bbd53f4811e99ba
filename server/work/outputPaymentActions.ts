import { randomUUID } from 'node:crypto'
import type { PaymentBody, PaymentFilter, PaymentModel } from '../../src/services/outputPayments/records'
import { throwRefusal, type SignedCall } from '../action'
import { omitFields } from '../company/lists'
import type { Store } from '../store/store'
import { changeNotices } from './changeOrders'
import { pilingDeclarations } from './piles'
import { bindDeductions, findDeductionsOfPayment, removeDeductionsFromPayment } from './deductions'
import { outputPayments } from './outputPayments'
import { parseAmounts, checkDeclaredFields, listDeclaredDocuments } from './workflow/declared'
import { requireEditableByAsker, saveApprovalDocument, saveApprovalFlow } from './workflow/saving'

const TYPE = 3
const OWN = 2

const paymentOf = (store: Store, id: string) => store.table(outputPayments).get(id) ?? throwRefusal('付款申请不存在')

export function saveOutputPayment(call: SignedCall<PaymentBody>): string {
  const { OutputPaymentID, Status } = call.content.OutputPayment
  return saveApprovalDocument(call, 'payment', OutputPaymentID, Status, (id, again) => keepPayment(call, id, again))
}

function keepPayment(call: SignedCall<PaymentBody>, knownID: string | undefined, again = false): string {
  const { content, store } = call
  const { OutputPayment: payment, TaxDetailList, OutputContactList, OutputPilingApplyList, WorkFlowModel } = content
  const storedPayment = knownID ? paymentOf(store, knownID) : null
  const id = storedPayment?.OutputPaymentID ?? randomUUID()
  if (!again) requireEditableByAsker(call, id)
  store.table(outputPayments).put({
    ...storedPayment,
    ...payment,
    ...parseAmounts(payment, 'CumulativeOutputValue', 'ApplyAmount'),
    ...checkDeclaredFields(call, payment, TaxDetailList, storedPayment),
    OutputPaymentID: id,
    pilings: (OutputPilingApplyList ?? []).map(({ PilingApplyID }) => PilingApplyID),
    changes: (OutputContactList ?? []).map(({ EngineeringContactID }) => EngineeringContactID),
  })
  if (again) removeDeductionsFromPayment(store, id)
  bindDeductions(store, id, content.DeductionRegisterList ?? [])
  saveApprovalFlow(call, TYPE, id, Number(payment.Status), WorkFlowModel, again)
  return id
}

export function readOutputPaymentModel(store: Store, id: string): PaymentModel {
  const payment = paymentOf(store, id)
  return {
    OutputPaymentModel: omitFields(payment, 'taxLines', 'pilings', 'changes'),
    TaxDetailList: payment.taxLines,
    OutputPaymentContactList: payment.changes.flatMap((EngineeringContactID) => {
      const change = store.table(changeNotices).get(EngineeringContactID)
      return change ? [{ EngineeringContactID, ChangeName: change.ChangeName ?? '' }] : []
    }),
    OutputPaymentPilingApplyList: payment.pilings.flatMap((PilingApplyID) => {
      const declaration = store.table(pilingDeclarations).get(PilingApplyID)
      return declaration ? [{ PilingApplyID, PilingApplyNo: declaration.PilingApplyNo }] : []
    }),
    DeductionRegisterList: findDeductionsOfPayment(store, id),
  }
}

export function listOutputPayments(call: SignedCall<PaymentFilter>) {
  const {
    content: { KeyWord, Type },
    asker,
  } = call
  return listDeclaredDocuments(
    call,
    outputPayments,
    ({ Theme, ContractName, CreaterID }) =>
      (!KeyWord || [Theme, ContractName].some((text) => text?.includes(KeyWord))) &&
      (Type !== OWN || CreaterID === asker.account.ID),
  )
}
