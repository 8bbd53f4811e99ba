import { action, paged } from '@/app/request/actions'
import type { DeductionBinding, OutputPayment, PaymentFilter, PaymentModel } from './records'

export * from './records'

export const GetOutputPaymentModel = action<string, PaymentModel>('GetOutputPaymentModel')

type ListedPayment = OutputPayment & { OutputPaymentID: string; Status: number; IsOver?: boolean }

export const OutputPaymentAppGetPageAuthority = paged<PaymentFilter, ListedPayment>('OutputPaymentAppGetPageAuthority')

export const DeductionRegisterBindOrUnbind = action<DeductionBinding[]>('DeductionRegisterBindOrUnbind')
