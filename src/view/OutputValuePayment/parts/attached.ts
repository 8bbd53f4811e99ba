import type { ContractChange, PilingDeclaration } from '@/services/contracts'
import type { DeductionRegister } from '@/services/deductions'
import type { PaymentModel } from '@/services/outputPayments'

/** The records that an application names. */
export interface Attached {
  /** Whether the contract that was chosen here is one for piles; null while none was. */
  isPiling: boolean | null
  pilings: PilingDeclaration[]
  changes: ContractChange[]
  deductions: DeductionRegister[]
  /** As they were loaded. */
  storedDeductions: DeductionRegister[]
}

export const nothingAttached = (): Attached => ({
  isPiling: null,
  pilings: [],
  changes: [],
  deductions: [],
  storedDeductions: [],
})

export const attachedTo = (model: PaymentModel): Attached => ({
  isPiling: null,
  pilings: model.OutputPaymentPilingApplyList ?? [],
  changes: model.OutputPaymentContactList ?? [],
  deductions: model.DeductionRegisterList ?? [],
  storedDeductions: model.DeductionRegisterList ?? [],
})
