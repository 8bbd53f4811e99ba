import type { ContractChange, PilingDeclaration } from '../contracts'
import type { DeductionRegister } from '../deductions'
import type { TaxLine, WorkFlowModel } from '../workflow/records'

type Amount = string | number | null

/** A contractor's application to be paid an amount of a contract. */
export interface OutputPayment {
  OutputPaymentID?: string
  IncContractID: string | null
  ContractName: string | null
  PartyBOrgID: string | null
  PartyBName: string | null
  Theme: string | null
  /** Value of all work done so far, with tax. */
  CumulativeOutputValue: Amount
  /** Only for progress payments: the value of work that was confirmed last time. */
  PreCumulativeOutputValue?: Amount
  /** Only for progress payments: the value of the work done since the last confirmation. */
  NewCumulativeOutputValue?: Amount
  ApplyAmount: Amount
  /** Amount paid so far. */
  ActualAmount: Amount
  AfterActualAmount: Amount
  /** Amount paid so far, in percent of the contract sum. */
  CumulativePaymentRatio: Amount
  DeclareTime: string | null
  DeclareExplain: string | null
  Declarant: string | null
  PaymentTypeID: string | null
  PaymentTypeName: string | null
  PaymentID: string | null
  PaymentName: string | null
  BankNumber: string | null
  BankName: string | null
  AccountName: string | null
  ReceivingUnit: string | null
  ProID: string | null
  ProName: string | null
  ProOrgID: string | null
  ImgUrl?: string | null
  Status?: number
  CreaterID?: string
}

/** The `PaymentTypeID` of progress payments. Only they state the value of the new work. */
export const PROGRESS_PAYMENT_TYPE_ID = '1563935429468'

/** Adds a deduction to a payment application, or removes it with `IsDeleted` 1. */
export type DeductionBinding = Pick<DeductionRegister, 'DeductionRegisterID' | 'OutputPaymentID'> & {
  IsDeleted?: number
}

export interface PaymentBody {
  OutputPayment: OutputPayment
  TaxDetailList: TaxLine[]
  OutputContactList: Pick<ContractChange, 'EngineeringContactID'>[]
  OutputPilingApplyList: Pick<PilingDeclaration, 'PilingApplyID'>[]
  WorkFlowModel: WorkFlowModel
  DeductionRegisterList: DeductionBinding[]
}

export interface PaymentModel {
  OutputPaymentModel: OutputPayment
  TaxDetailList: TaxLine[] | null
  OutputPaymentContactList: ContractChange[] | null
  OutputPaymentPilingApplyList: PilingDeclaration[] | null
  DeductionRegisterList: DeductionRegister[] | null
}

export interface PaymentFilter {
  OrgType?: number
  ProID?: string
  KeyWord?: string
  /** 2: only the user's own applications. */
  Type?: number
  DeclareTimeStart?: string
  DeclareTimeEnd?: string
  Status?: string
  Deadline?: unknown
  WorkDayEnum?: unknown
}
