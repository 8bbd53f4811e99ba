import { action } from '../../action'
import { listOutputPayments, readOutputPaymentModel, saveOutputPayment } from '../../work/outputPaymentActions'

export const GetOutputPaymentModel = action<string>(({ content, store }) => readOutputPaymentModel(store, content))
export const Create = action(saveOutputPayment)
export const Update = action(saveOutputPayment)
export const AppGetPageAuthority = action(listOutputPayments)
