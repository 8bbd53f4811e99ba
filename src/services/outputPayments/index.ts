import { serverAction, pagedAction } from '@/app/request/actions'
import { documentAction } from '../workflow/documentAction'
import type { DeductionBinding, OutputPayment, PaymentFilter, PaymentModel } from './records'

export * from './records'

export const GetOutputPaymentModel = documentAction<string, PaymentModel>('GetOutputPaymentModel')

type ListedPayment = OutputPayment & { OutputPaymentID: string; Status: number; IsOver?: boolean }

export const OutputPaymentAppGetPageAuthority = pagedAction<PaymentFilter, ListedPayment>(
  'OutputPaymentAppGetPageAuthority',
)

export const DeductionRegisterBindOrUnbind = serverAction<DeductionBinding[]>('DeductionRegisterBindOrUnbind')
