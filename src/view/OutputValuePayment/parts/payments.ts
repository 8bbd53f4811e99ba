import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import type { DeductionRegister } from '@/services/deductions'
import { type OutputPayment, PROGRESS_PAYMENT } from '@/services/outputPayments'
import { fixedText, sumOf } from '@/utils/decimals'

export const ITEM_NAME = '产值/付款申请确认单审批'

export const isProgress = ({ PaymentTypeID }: OutputPayment) => PaymentTypeID === PROGRESS_PAYMENT

/** How much of the contract is paid. */
export const ratioText = ({ CumulativePaymentRatio: ratio }: OutputPayment) => ((ratio ?? '') === '' ? '' : `${ratio}%`)

export const deductionTitle = (deductions: readonly DeductionRegister[]) =>
  `相关扣款 （累计扣款${fixedText(sumOf(deductions.map(({ DeductionAmount }) => DeductionAmount || 0)) ?? 0)}）`

export const without = <Row extends { DeductionRegisterID: string }>(
  rows: readonly Row[], others: readonly { DeductionRegisterID: string }[],
) => {
  const ids = new Set(others.map(({ DeductionRegisterID }) => DeductionRegisterID))
  return rows.filter(({ DeductionRegisterID }) => !ids.has(DeductionRegisterID))
}

interface Keys {
  /** Under which the picker finds what is chosen so far. */
  session: string
  /** The event that brings its answer. */
  call: string
}

/** The deductions that the user ticks for an application; null when he leaves it as it is. */
export function chooseDeductions(
  { IncContractID, PaymentID, OutputPaymentID }: OutputPayment, chosen: readonly DeductionRegister[], { session, call }: Keys,
) {
  NativeUtil.session(session, chosen.map(({ DeductionRegisterID }) => DeductionRegisterID))
  return choose<DeductionRegister[]>(
    'outputValuePaymentDeductionList', { IncContractID, PaymentID, ...(OutputPaymentID && { OutputPaymentID }), session }, call)
}
