import { serverAction, pagedAction } from '@/app/request/actions'
import { COST_DICTIONARIES_ID, GetParameterSettingsExt } from '../dictionaries'
import type { Invoice, InvoiceFilter, InvoiceRecord, RecognisedInvoice } from './records'

export type * from './records'

export const readTaxRates = () =>
  GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES_ID, ItemName: '税率', OrderBy: 'Number asc' })

export const readBillTypes = () => GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES_ID, ItemName: '票据类型' })
export const readPaymentTypes = () =>
  GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES_ID, ItemName: '款项类型' })

export const InvoiceRegisterGet = serverAction<string, InvoiceRecord>('InvoiceRegisterGet')

/** The third argument, `Callback`, must be the user's `OrgType`. */
export const InvoiceRegisterGetPageAuthority = pagedAction<InvoiceFilter, Invoice & { InvoiceRegisterID: string }>(
  'InvoiceRegisterGetPageAuthority',
)

export const InvoiceRegisterInvoiceRecognition = serverAction<{ ImgBase: string }, RecognisedInvoice | null>(
  'InvoiceRegisterInvoiceRecognition',
)

export const INVOICE_BUSINESS_TYPES = [
  { value: 1, text: '预收' },
  { value: 2, text: '补收' },
] as const
