import { action } from '../../action'
import { listPayments, paymentModel, savePayment } from '../../work/paymentApplications'

export const GetOutputPaymentModel = action<string>(({ content, store }) => paymentModel(store, content))
export const Create = action(savePayment)
export const Update = action(savePayment)
export const AppGetPageAuthority = action(listPayments)
