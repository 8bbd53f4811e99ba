import { expect, it, vi } from 'vitest'
import { emptyDocument } from '@/components/approval'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import type { IncContract } from '@/services/contracts'
import { PROGRESS_PAYMENT } from '@/services/outputPayments'
import { deductionTitle, sentDeductions, takeOfferedDeductions } from './deductions'
import { paymentChoices } from './paymentChoices'
import type { PaymentSettings } from './paymentSettings'
import { contractFields, emptyPayment, isProgress } from './paymentValues'

const { post } = vi.hoisted(() => ({
  post: vi.fn<(key: string, fields: { PostContent: { PaymentID: string } }) => Promise<object>>(),
}))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const NONE = '00000000-0000-0000-0000-000000000000'
const row = (id: string, OutputPaymentID: string | null) => ({
  DeductionRegisterID: id,
  OutputPaymentID,
  Remark: id,
  DeductionAmount: 1,
})

it('gives back what was taken away, and knows what was picked again', () => {
  const attached = {
    isPiling: null,
    pilings: [],
    changes: [],
    storedDeductions: [row('gone', 'own'), row('again', 'own')],
    deductions: [row('again', NONE), row('new', NONE)],
  }
  expect(sentDeductions(attached)).toEqual([
    { ...row('gone', 'own'), IsDeleted: 1 },
    { DeductionRegisterID: 'again', OutputPaymentID: 'own', IsDeleted: 0 },
    { DeductionRegisterID: 'new', OutputPaymentID: null, IsDeleted: 0 },
  ])
})

it('sums up the deductions without grouping the digits', () => {
  const amounts = [1234.1, 0.2].map((DeductionAmount) => ({ ...row('D', null), DeductionAmount }))
  expect([amounts, []].map(deductionTitle)).toEqual(['相关扣款 （累计扣款1234.30）', '相关扣款 （累计扣款0.00）'])
})

it.each(['1563935429468', 1_563_935_429_468])('a progress payment is known by its type: %j', (type) => {
  expect(isProgress({ ...emptyPayment(), PaymentTypeID: type as string })).toBe(true)
})

it('takes the deductions that are offered for the payment name chosen last, whichever come first', async () => {
  const values = emptyDocument({ ...emptyPayment(), IncContractID: 'contract' })
  const arrive: (() => void)[] = []
  post.mockImplementation(
    (_, { PostContent: { PaymentID } }) =>
      new Promise((resolve) => {
        arrive.push(() => resolve({ PostContent: [row(`of ${PaymentID}`, null)] }))
      }),
  )
  const choices = ['early', 'late'].map((PaymentID) => {
    values.record.PaymentID = PaymentID
    return takeOfferedDeductions(values)
  })
  arrive[1]!()
  await choices[1]
  arrive[0]!()
  await choices[0]
  expect(values.record.attached.deductions).toEqual([row('of late', null)])
})

it.each([
  [
    'takes the deductions that are offered for it',
    () => Promise.resolve({ PostContent: [row('offered', null)] }),
    [row('offered', null)],
  ],
  ["takes none of the former name when they can't be read", () => Promise.reject(new Error('no network')), []],
])('whoever sends at once after another payment name was chosen %s', async (_, answer, taken) => {
  const values = emptyDocument({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'former' })
  values.record.attached.deductions = [row('former', null)]
  post.mockImplementation(answer)
  const settings = { chooseName: () => Promise.resolve({ ParameterExtValue: 'name' }) } as unknown as PaymentSettings
  const choices = paymentChoices(values, settings, () => Promise.resolve())
  void choices.chooseName()
  await vi.waitFor(() => expect(values.record.PaymentID).toBe('name'))
  await choices.settled()
  expect(values.record.attached.deductions).toEqual(taken)
})

it('a tap that comes before the accounts of the firm waits for them', async () => {
  const choices = paymentChoices(emptyDocument(emptyPayment()), {} as PaymentSettings, () => Promise.resolve())
  const list = vi.spyOn(NativeUI, 'showList').mockResolvedValue(null)
  post.mockReturnValue(new Promise(() => {}))
  void choices.chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID: 'contract', PartyBID: 'firm' })
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('ZavivivuvuGetBrankList', expect.anything()))
  post.mockResolvedValue({ PostContent: [{ BankNumber: '6222' }] })
  await choices.chooseCard()
  expect(list).toHaveBeenCalledWith([expect.objectContaining({ BankNumber: '6222' })], 'text')
})

it('offers the accounts of the firm whose contract was chosen last, whichever come first', async () => {
  const choices = paymentChoices(emptyDocument(emptyPayment()), {} as PaymentSettings, () => Promise.resolve())
  const list = vi.spyOn(NativeUI, 'showList').mockResolvedValue(null)
  const arrive: (() => void)[] = []
  post.mockImplementation((_, { PostContent }) => {
    const { OrgID } = PostContent as unknown as { OrgID: string }
    return new Promise((resolve) => {
      arrive.push(() => resolve({ PostContent: [{ BankNumber: `of ${OrgID}` }] }))
    })
  })
  const chosen: Promise<void>[] = []
  for (const PartyBID of ['early', 'late']) {
    chosen.push(choices.chooseContract())
    EventUtil.trigger('_o_a_s_c_', { IncContractID: `contract of ${PartyBID}`, PartyBID })
    await vi.waitFor(() => expect(arrive).toHaveLength(chosen.length))
  }
  arrive[1]!()
  await chosen[1]
  arrive[0]!()
  await chosen[0]
  await choices.chooseCard()
  expect(list).toHaveBeenLastCalledWith([expect.objectContaining({ BankNumber: 'of late' })], 'text')
})

it.each([
  ['the same contract stay', 'contract', [row('picked', null)]],
  ['another contract go', 'other', []],
])("when those on offer can't be read, the deductions of %s", async (_, IncContractID, left) => {
  const values = emptyDocument({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name' })
  values.record.attached.deductions = [row('picked', null)]
  post.mockRejectedValue(new Error('no network'))
  const chosen = paymentChoices(values, {} as PaymentSettings, vi.fn()).chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID, PartyBID: 'firm' })
  await chosen
  expect(values.record.attached.deductions).toEqual(left)
})

it.each([
  [3_870_000, 1_204_512.3, '31.12'],
  [400, 100, '25.00'],
  [0, 100, 0],
  [undefined, 100, 0],
])('of a price of %s with %s paid, the ratio is %s', (SumPrice, LastCumulativeAmount, ratio) => {
  expect(contractFields({ SumPrice, LastCumulativeAmount } as IncContract).CumulativePaymentRatio).toBe(ratio)
})

it.each([
  ['stored as another one asks its contract what was built', 'stored', [1000, 200]],
  ['new has that from the choice of its contract', undefined, [null, null]],
])('an application that becomes one for progress and is %s', async (_, OutputPaymentID, [before, since]) => {
  const values = emptyDocument({ ...emptyPayment(), OutputPaymentID, IncContractID: 'contract' })
  const settings = { chooseType: () => Promise.resolve({ ParameterExtValue: PROGRESS_PAYMENT }) }
  const contracts = ['other', 'contract'].map((IncContractID, place) => ({
    IncContractID,
    LastCumulativeValue: place * 1000,
    NewOutputValue: place * 200,
  }))
  post.mockResolvedValue({ PostContent: { Items: contracts, CurrentPage: 1, TotalPages: 1, TotalItems: 2 } })
  await paymentChoices(values, settings as unknown as PaymentSettings, vi.fn()).chooseType()
  expect(values.record).toMatchObject({ PreCumulativeOutputValue: before, NewCumulativeOutputValue: since })
})

it.each([
  ['the same contract once more leaves the tax lines', 'contract', false],
  ['another contract has tax lines of its own', 'other', true],
])('%s; account and deductions are chosen anew', async (_, IncContractID, isOther) => {
  const record = { ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name', BankNumber: '6222' }
  const values = emptyDocument(record)
  values.record.attached.deductions = [row('picked', null)]
  post.mockResolvedValue({ PostContent: [row('offered', null)] })
  const renewTaxes = vi.fn()
  const chosen = paymentChoices(values, {} as PaymentSettings, renewTaxes).chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID, PartyBID: 'firm' })
  await chosen
  expect(values.record).toMatchObject({ BankNumber: '', attached: { deductions: [row('offered', null)] } })
  expect(renewTaxes).toHaveBeenCalledWith(IncContractID, isOther)
})
