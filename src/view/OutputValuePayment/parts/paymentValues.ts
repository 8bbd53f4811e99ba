import {
  type DocumentValues,
  approverCheck,
  createFilledFieldCheck,
  createRequiredAttachmentsCheck,
  createMatchingTaxTotalCheck,
  checkOnlyWhenSubmitted,
} from '@/components/approval'
import type { FormCheck } from '@/components/form'
import type { IncContract } from '@/services/contracts'
import { type OutputPayment, PROGRESS_PAYMENT_TYPE_ID } from '@/services/outputPayments'
import { todayText } from '@/utils'
import { roundedText } from '@/utils/decimals'
import { type PaymentAttachedRecords, emptyPaymentAttachedRecords } from './attached'

/** A payment application as its form holds it, together with the attached records. */
export interface PaymentWithAttachedRecords extends OutputPayment {
  attached: PaymentAttachedRecords
}

export type PaymentValues = DocumentValues<PaymentWithAttachedRecords>

export const PAYMENT_APPROVAL_NAME = '产值/付款申请确认单审批'

export const isProgressPayment = ({ PaymentTypeID }: OutputPayment) =>
  String(PaymentTypeID) === PROGRESS_PAYMENT_TYPE_ID

/** How much of the contract's price has been paid. */
export const paidRatioText = ({ CumulativePaymentRatio: ratio }: OutputPayment) =>
  (ratio ?? '') === '' ? '' : `${ratio}%`

export const emptyPayment = (): PaymentWithAttachedRecords => ({
  IncContractID: null,
  ContractName: null,
  PartyBOrgID: null,
  PartyBName: null,
  Theme: null,
  CumulativeOutputValue: null,
  PreCumulativeOutputValue: null,
  NewCumulativeOutputValue: null,
  ApplyAmount: null,
  ActualAmount: null,
  AfterActualAmount: null,
  CumulativePaymentRatio: null,
  DeclareTime: todayText(),
  DeclareExplain: null,
  Declarant: null,
  PaymentTypeID: null,
  PaymentTypeName: null,
  PaymentID: null,
  PaymentName: null,
  BankNumber: null,
  BankName: null,
  AccountName: null,
  ReceivingUnit: null,
  ProID: null,
  ProName: null,
  ProOrgID: null,
  attached: emptyPaymentAttachedRecords(),
})

/** The fields of a payment application that follow from its contract. */
export const paymentFieldsOfContract = ({
  IncContractID,
  ContractName,
  PartyBID,
  PartyBName,
  SumPrice,
  LastCumulativeAmount = 0,
  ...contract
}: IncContract) => ({
  IncContractID,
  ContractName,
  PartyBOrgID: PartyBID,
  PartyBName,
  ReceivingUnit: PartyBName,
  PreCumulativeOutputValue: contract.LastCumulativeValue ?? null,
  NewCumulativeOutputValue: contract.NewOutputValue ?? null,
  ActualAmount: LastCumulativeAmount,
  AfterActualAmount: contract.AfterPaymentAmount ?? null,
  CumulativePaymentRatio: SumPrice ? roundedText((LastCumulativeAmount / SumPrice) * 100) : 0,
})

const needs = createFilledFieldCheck<PaymentWithAttachedRecords>

/** The user gets the message of the first check that fails. */
export const paymentChecks = (hasTaxes: () => boolean): FormCheck<PaymentValues>[] => [
  needs('IncContractID', '请选择合同'),
  needs('Theme', '请输入申报主题'),
  needs('PaymentTypeID', '请选择款项类型'),
  needs('PaymentID', '请选择款项名称'),
  needs('CumulativeOutputValue', '累计产值（含税）'),
  needs('ApplyAmount', '本次申请金额（含税）'),
  needs('BankNumber', '请选择银行卡号'),
  checkOnlyWhenSubmitted(({ taxLines }) => !hasTaxes() || taxLines.length, '请添加税目明细'),
  approverCheck,
  createMatchingTaxTotalCheck(hasTaxes, ({ ApplyAmount }) => ApplyAmount, '税目明细总金额与申请金额不一致'),
  createRequiredAttachmentsCheck('请上传必传附件'),
]
