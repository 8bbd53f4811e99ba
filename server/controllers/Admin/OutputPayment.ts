import { action } from '../../action'
import { listPayments, readPaymentModel, savePayment } from '../../work/outputPaymentActions'

export const GetOutputPaymentModel = action<string>(({ content, store }) => readPaymentModel(store, content))
export const Create = action(savePayment)
export const Update = action(savePayment)
export const AppGetPageAuthority = action(listPayments)
