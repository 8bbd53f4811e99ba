import { expect, it } from 'vitest'
import type { IncContract } from '@/services/contracts'
import { sentDeductions } from './paymentBody'
import { contractFields } from './paymentForm'

const NONE = '00000000-0000-0000-0000-000000000000'
const row = (id: string, OutputPaymentID: string | null) =>
  ({ DeductionRegisterID: id, OutputPaymentID, Remark: id, DeductionAmount: 1 })

it('gives back what was taken away, and knows what was picked again', () => {
  const attached = {
    isPiling: null, pilings: [], changes: [], storedDeductions: [row('gone', 'own'), row('again', 'own')],
    deductions: [row('again', NONE), row('new', NONE)],
  }
  expect(sentDeductions(attached)).toEqual([
    { ...row('gone', 'own'), IsDeleted: 1 }, { DeductionRegisterID: 'again', OutputPaymentID: 'own', IsDeleted: 0 },
    { DeductionRegisterID: 'new', OutputPaymentID: null, IsDeleted: 0 },
  ])
})

it.each([[3_870_000, 1_204_512.3, '31.12'], [400, 100, '25.00'], [0, 100, 0], [undefined, 100, 0]])(
  'of a price of %s with %s paid, the ratio is %s', (SumPrice, LastCumulativeAmount, ratio) => {
    expect(contractFields({ SumPrice, LastCumulativeAmount } as IncContract).CumulativePaymentRatio).toBe(ratio)
  })
