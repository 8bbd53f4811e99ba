import { shell } from '@shell'
import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import { type DeductionRegister, DeductionRegisterGetList } from '@/services/deductions'
import type { DeductionBinding, OutputPayment } from '@/services/outputPayments'
import { roundedText, sumOfDecimals } from '@/utils/decimals'
import { NO_ID } from '@/utils/noId'
import type { PaymentAttachedRecords } from './attached'
import type { PaymentValues } from './paymentValues'

export const deductionTitle = (deductions: readonly DeductionRegister[]) =>
  `相关扣款 （累计扣款${roundedText(sumOfDecimals(deductions.map(({ DeductionAmount }) => DeductionAmount || 0)) ?? 0)}）`

export const rowsWithoutDeductions = <Row extends { DeductionRegisterID: string }>(
  rows: readonly Row[],
  others: readonly { DeductionRegisterID: string }[],
) => {
  const ids = new Set(others.map(({ DeductionRegisterID }) => DeductionRegisterID))
  return rows.filter(({ DeductionRegisterID }) => !ids.has(DeductionRegisterID))
}

interface Keys {
  /** Session key under which the chooser page finds the deductions chosen so far. */
  session: string
  /** The event by which the chooser page returns the choice. */
  call: string
}

/**
 * Lets the user choose the deductions of a payment application. Returns null if he leaves the chooser without a choice.
 */
export function chooseDeductions(
  { IncContractID, PaymentID, OutputPaymentID }: OutputPayment,
  chosen: readonly DeductionRegister[],
  { session, call }: Keys,
) {
  NativeUtil.session(
    session,
    chosen.map(({ DeductionRegisterID }) => DeductionRegisterID),
  )
  return choose<DeductionRegister[]>(
    'outputValuePaymentDeductionList',
    { IncContractID, PaymentID, ...(OutputPaymentID && { OutputPaymentID }), session },
    call,
  )
}

/**
 * Attaches all deductions that the server offers for the chosen contract and payment name. The user can change them
 * later. Returns false if they can't be loaded, or if he has chosen another contract or name meanwhile.
 */
export async function attachOfferedDeductions(
  values: Pick<PaymentValues, 'record'>,
  failure = '获取扣款列表失败',
): Promise<boolean> {
  const { IncContractID, PaymentID, OutputPaymentID = null } = values.record
  if (!IncContractID || !PaymentID) return true
  try {
    const offered = await DeductionRegisterGetList({ IncContractID, PaymentID, OutputPaymentID })
    const isCurrent = values.record.IncContractID === IncContractID && values.record.PaymentID === PaymentID
    if (isCurrent) values.record.attached.deductions = offered
    return isCurrent
  } catch {
    shell.toast(failure)
    return false
  }
}

const REMOVED = { IsDeleted: 1 }

/** The deductions as the server expects them: first the removed ones, marked as deleted, then the attached ones. */
export function deductionsToSend({ deductions, storedDeductions }: PaymentAttachedRecords): DeductionBinding[] {
  const storedPaymentIds = new Map(storedDeductions.map((row) => [row.DeductionRegisterID, row.OutputPaymentID]))
  return [
    ...rowsWithoutDeductions(storedDeductions, deductions).map((row) => ({ ...row, ...REMOVED })),
    ...deductions.map(({ DeductionRegisterID, OutputPaymentID: own }) => {
      const OutputPaymentID = storedPaymentIds.get(DeductionRegisterID) ?? own
      return { DeductionRegisterID, OutputPaymentID: OutputPaymentID === NO_ID ? null : OutputPaymentID, IsDeleted: 0 }
    }),
  ]
}
