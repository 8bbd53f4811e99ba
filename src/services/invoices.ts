import { COST_DICTIONARIES, GetParameterSettingsExt } from './costDocuments'

/** One of the goods or services that an invoice lists. Amounts are numbers as text. */
export interface InvoiceLine {
  Name: string | null
  /** Without tax. */
  AssessAmount: string | null
  TaxAmount: string | null
  /** In percent, as text: "13". */
  TaxRate: string | null
  Remark: string | null
}

export const taxRates = () =>
  GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName: '税率', OrderBy: 'Number asc' })
