import type { TaxLine } from '../workflow/records'

/** One item of an invoice. Amounts are texts such as "12.50". */
export interface InvoiceLine {
  Name: string | null
  /** Without tax. */
  AssessAmount: string | null
  TaxAmount: string | null
  /** In percent, as text: "13". */
  TaxRate: string | null
  Remark: string | null
}

/** An invoice that a firm has sent for one of its contracts. */
export interface Invoice {
  InvoiceRegisterID?: string
  ProID: string | null
  ProName: string | null
  ProOrgID: string | null
  ImgUrl: string | null
  IncContractID: string | null
  ContractName: string | null
  InvoiceNumber: string | null
  InvoiceCode: string | null
  InvoiceDate: string | null
  InvoiceAmount: string | number | null
  IssuingOffice: string | null
  /** 1: received in advance. 2: received afterwards. */
  BusinessType: number | null
  BillTypeID: string | null
  BillTypeName: string | null
  PaymentTypeID: string | null
  PaymentTypeName: string | null
  Remark: string | null
  TaxAmount: string | number | null
  /** The owner's contact person for the invoice. */
  CostReceiverID: string | null
  CostReceiver: string | null
  CreateTime?: string
}

export interface InvoiceRecord {
  InvoiceRegisterModel: Invoice
  TaxDetailList: TaxLine[]
  InvoiceDetailList: InvoiceLine[]
}

/** The values that the server recognises in a picture of an invoice. Unreadable ones are empty or absent. */
export interface RecognisedInvoice {
  InvoiceCode?: string | null
  InvoiceNumber?: string | null
  InvoiceAmount?: string | number | null
  /** Such as "2026年03月05日". */
  InvoiceDate?: string | null
}

export interface InvoiceFilter {
  PaymentTypeID?: string
  BillTypeID?: string
  CreateTimeStart?: string
  CreateTimeEnd?: string
  KeyWord?: string
  ProID?: string
  OrderBy: string
  IsDeleted: 0
}
