import { shell } from '@shell'
import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import { type DeductionRegister, DeductionRegisterGetList } from '@/services/deductions'
import type { DeductionBinding, OutputPayment } from '@/services/outputPayments'
import { fixedText, sumOf } from '@/utils/decimals'
import { NO_ID } from '@/utils/noId'
import type { Attached } from './attached'
import type { PaymentValues } from './paymentValues'

export const deductionTitle = (deductions: readonly DeductionRegister[]) =>
  `相关扣款 （累计扣款${fixedText(sumOf(deductions.map(({ DeductionAmount }) => DeductionAmount || 0)) ?? 0)}）`

export const without = <Row extends { DeductionRegisterID: string }>(
  rows: readonly Row[],
  others: readonly { DeductionRegisterID: string }[],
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

/** All that the server offers are taken, until the user picks others. */
export async function takeOfferedDeductions(values: Pick<PaymentValues, 'record'>) {
  const { IncContractID, PaymentID, OutputPaymentID = null } = values.record
  if (!IncContractID || !PaymentID) return
  try {
    const offered = await DeductionRegisterGetList({ IncContractID, PaymentID, OutputPaymentID })
    const isCurrent = values.record.IncContractID === IncContractID && values.record.PaymentID === PaymentID
    if (isCurrent) values.record.attached.deductions = offered
  } catch {
    shell.toast('获取扣款列表失败')
  }
}

const REMOVED = { IsDeleted: 1 }

/** What the application takes, after what it gives back of those that it had. */
export function sentDeductions({ deductions, storedDeductions }: Attached): DeductionBinding[] {
  const known = new Map(storedDeductions.map((row) => [row.DeductionRegisterID, row.OutputPaymentID]))
  return [
    ...without(storedDeductions, deductions).map((row) => ({ ...row, ...REMOVED })),
    ...deductions.map(({ DeductionRegisterID, OutputPaymentID: own }) => {
      const OutputPaymentID = known.get(DeductionRegisterID) ?? own
      return { DeductionRegisterID, OutputPaymentID: OutputPaymentID === NO_ID ? null : OutputPaymentID, IsDeleted: 0 }
    }),
  ]
}
