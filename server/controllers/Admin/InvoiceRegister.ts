import { action } from '../../action'
import { listInvoices, readInvoice, recogniseInvoice, registerInvoice } from '../../work/invoices'

export const Create = action(registerInvoice)
export const Get = action(readInvoice)
export const GetPageAuthority = action(listInvoices)
export const InvoiceRecognition = action(recogniseInvoice)
