import { serverAction } from '@/app/request/actions'
import { isRealId } from '@/utils/noId'

/** An amount that the owner deducts from the payments of a contract. Only one payment application can include it. */
export interface DeductionRegister {
  DeductionRegisterID: string
  Remark: string
  DeductionAmount: number
  /** Id of the payment application that includes the deduction; `NO_ID` if none does. */
  OutputPaymentID: string | null
  CreateTime?: string
}

interface DeductionWish {
  IncContractID: string
  PaymentID: string
  /** Id of an existing payment application, whose own deductions are then listed, too. */
  OutputPaymentID: string | null
  Remark?: string | null
}

const deductionsOf = serverAction<DeductionWish & { IsQuote: 0; OrderBy: string }, DeductionRegister[] | null>(
  'DeductionRegisterGetList',
)

/** Loads the deductions that a payment application can include, newest first. Leaves out those of other applications. */
export async function DeductionRegisterGetList(wish: DeductionWish): Promise<DeductionRegister[]> {
  const deductions = (await deductionsOf({ ...wish, IsQuote: 0, OrderBy: 'CreateTime desc' })) ?? []
  return deductions.filter(({ OutputPaymentID: id }) => !isRealId(id) || id === wish.OutputPaymentID)
}
