import type { ContractChange, PilingDeclaration } from '@/services/contracts'
import type { DeductionRegister } from '@/services/deductions'
import type { PaymentModel } from '@/services/outputPayments'

/** The records that are attached to a payment application. */
export interface PaymentAttachedRecords {
  /** Whether the contract is for piling work. Only then does the application refer to piling declarations. */
  isPiling: boolean
  pilings: PilingDeclaration[]
  changes: ContractChange[]
  deductions: DeductionRegister[]
  /** The deductions as they were loaded, without the user's changes. */
  storedDeductions: DeductionRegister[]
}

export const emptyPaymentAttachedRecords = (): PaymentAttachedRecords => ({
  isPiling: false,
  pilings: [],
  changes: [],
  deductions: [],
  storedDeductions: [],
})

export const attachedRecordsOfPayment = (model: PaymentModel): PaymentAttachedRecords => ({
  isPiling: Boolean(model.OutputPaymentPilingApplyList?.length),
  pilings: model.OutputPaymentPilingApplyList ?? [],
  changes: model.OutputPaymentContactList ?? [],
  deductions: model.DeductionRegisterList ?? [],
  storedDeductions: model.DeductionRegisterList ?? [],
})
