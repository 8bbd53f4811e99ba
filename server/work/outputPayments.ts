import type { OutputPayment } from '../../src/services/outputPayments/records'
import { APPROVAL_DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { sumOfDecimals } from '../../src/utils/decimals'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import type { StoredContract } from './contracts'
import { type DeclaredRow, canSeeDeclaredDocument } from './workflow/declared'

export type StoredOutputPayment = OutputPayment &
  DeclaredRow & {
    OutputPaymentID: string
    /** IDs of the piling declarations for which the payment is made. */
    pilings: string[]
    /** IDs of the change notices for which the payment is made. */
    changes: string[]
  }

export const outputPayments = defineTable<StoredOutputPayment>(
  'outputPayment',
  'OutputPaymentID',
  canSeeDeclaredDocument,
)

const { ON_SITE, OFFICE, APPROVED } = APPROVAL_DOCUMENT_STATUS

/**
 * Adds to each contract the amount paid, the amount that will be paid once all applications under approval are
 * approved, and the output value of the last approved application.
 */
export function addPaidAmountsToContracts(store: Store, contracts: readonly StoredContract[]): StoredContract[] {
  const paymentsByContract = new Map(contracts.map(({ IncContractID }) => [IncContractID, [] as StoredOutputPayment[]]))
  for (const payment of store.whole.table(outputPayments).all())
    paymentsByContract.get(payment.IncContractID ?? '')?.push(payment)
  return contracts.map((contract) => {
    const payments = paymentsByContract.get(contract.IncContractID)!
    const amountOf = (...states: number[]) =>
      sumOfDecimals(
        payments.filter(({ Status }) => states.includes(Status)).map(({ ApplyAmount }) => ApplyAmount || 0),
      ) ?? 0
    const approved = payments.filter(({ Status }) => Status === APPROVED)
    const newest = approved.sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))[0]
    return {
      ...contract,
      LastCumulativeAmount: amountOf(APPROVED),
      AfterPaymentAmount: amountOf(ON_SITE, OFFICE, APPROVED),
      LastCumulativeValue: Number(newest?.CumulativeOutputValue ?? 0),
    }
  })
}
