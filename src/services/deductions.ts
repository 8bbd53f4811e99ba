import { action } from '@/app/request/actions'

/** What the owner deducts from the payments of a contract; at most one payment application holds it. */
export interface DeductionRegister {
  DeductionRegisterID: string
  Remark: string
  DeductionAmount: number
  /** The application that holds it; a zero id when none does. */
  OutputPaymentID: string | null
  CreateTime?: string
}

interface DeductionWish {
  IncContractID: string
  PaymentID: string
  /** Its own deductions are offered, too. */
  OutputPaymentID: string | null
  Remark?: string | null
}

const deductionsOf = action<DeductionWish & { IsQuote: 0; OrderBy: string }, DeductionRegister[] | null>(
  'DeductionRegisterGetList',
)

/** The deductions that an application can take, the newest first. */
export const DeductionRegisterGetList = async (wish: DeductionWish) =>
  (await deductionsOf({ ...wish, IsQuote: 0, OrderBy: 'CreateTime desc' })) ?? []
