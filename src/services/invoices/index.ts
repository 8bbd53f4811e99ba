import { action, paged } from '@/app/request/actions'
import { COST_DICTIONARIES, GetParameterSettingsExt } from '../dictionaries'
import type { Invoice, InvoiceFilter, InvoiceRecord, ReadInvoice } from './records'

export type * from './records'

export const taxRates = () =>
  GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName: '税率', OrderBy: 'Number asc' })

export const billTypes = () => GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName: '票据类型' })
export const paymentTypes = () => GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName: '款项类型' })

export const InvoiceRegisterGet = action<string, InvoiceRecord>('InvoiceRegisterGet')

/** The third argument, `Callback`, must be the user's `OrgType`. */
export const InvoiceRegisterGetPageAuthority = paged<InvoiceFilter, Invoice & { InvoiceRegisterID: string }>(
  'InvoiceRegisterGetPageAuthority',
)

export const InvoiceRegisterInvoiceRecognition = action<{ ImgBase: string }, ReadInvoice | null>(
  'InvoiceRegisterInvoiceRecognition',
)

export const BUSINESS_TYPES = [
  { value: 1, text: '预收' },
  { value: 2, text: '补收' },
] as const
