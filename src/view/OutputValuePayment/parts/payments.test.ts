import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { emptyDocumentValues } from '@/components/approval'
import { EventUtil } from '@/app/events'
import { isChooserOpen } from '@/components/choose'
import { REQUEST_URL } from '@/config/requestUrl'
import { NativeUI } from '@/native/ui'
import type { IncContract } from '@/services/contracts'
import { PROGRESS_PAYMENT_TYPE_ID } from '@/services/outputPayments'
import { deductionTitle, deductionsToSend, attachOfferedDeductions } from './deductions'
import { createPaymentFormChoosers } from './paymentChoices'
import type { PaymentSettings } from './paymentSettings'
import { paymentFieldsOfContract, emptyPayment, isProgressPayment } from './paymentValues'

const { post } = vi.hoisted(() => ({
  post: vi.fn<(key: string, fields: { PostContent: { PaymentID: string } }) => Promise<object>>(),
}))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

beforeEach(() => {
  REQUEST_URL.DeductionRegisterGetList = 'deductions'
})

const NONE = '00000000-0000-0000-0000-000000000000'
const row = (id: string, OutputPaymentID: string | null) => ({
  DeductionRegisterID: id,
  OutputPaymentID,
  Remark: id,
  DeductionAmount: 1,
})

it('removed deductions are sent as deleted, and one that was removed and chosen again keeps its payment', () => {
  const attached = {
    isPiling: false,
    pilings: [],
    changes: [],
    storedDeductions: [row('gone', 'own'), row('again', 'own')],
    deductions: [row('again', NONE), row('new', NONE)],
  }
  expect(deductionsToSend(attached)).toEqual([
    { ...row('gone', 'own'), IsDeleted: 1 },
    { DeductionRegisterID: 'again', OutputPaymentID: 'own', IsDeleted: 0 },
    { DeductionRegisterID: 'new', OutputPaymentID: null, IsDeleted: 0 },
  ])
})

it('the title shows the sum of the deductions without thousands separators', () => {
  const amounts = [1234.1, 0.2].map((DeductionAmount) => ({ ...row('D', null), DeductionAmount }))
  expect([amounts, []].map(deductionTitle)).toEqual(['相关扣款 （累计扣款1234.30）', '相关扣款 （累计扣款0.00）'])
})

it.each(['1563935429468', 1_563_935_429_468])('a payment of type %j is a progress payment', (type) => {
  expect(isProgressPayment({ ...emptyPayment(), PaymentTypeID: type as string })).toBe(true)
})

it('the deductions for the payment name chosen last are attached, even if those for an earlier one arrive later', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract' })
  const arrive: (() => void)[] = []
  post.mockImplementation(
    (_, { PostContent: { PaymentID } }) =>
      new Promise((resolve) => {
        arrive.push(() => resolve({ PostContent: [row(`of ${PaymentID}`, null)] }))
      }),
  )
  const choices = ['early', 'late'].map((PaymentID) => {
    values.record.PaymentID = PaymentID
    return attachOfferedDeductions(values)
  })
  arrive[1]!()
  await choices[1]
  arrive[0]!()
  await choices[0]
  expect(values.record.attached.deductions).toEqual([row('of late', null)])
})

it('an application gets the free deductions and its own, but none of another application', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name' })
  values.record.OutputPaymentID = 'own'
  const offered = [row('free', NONE), row('kept', 'own')]
  post.mockResolvedValue({ PostContent: [...offered, row('taken', 'other')] })
  await attachOfferedDeductions(values)
  expect(values.record.attached.deductions).toEqual(offered)
})

it('sending right after the choice of another payment name attaches the deductions that are offered for it', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'former' })
  values.record.attached.deductions = [row('former', null)]
  post.mockResolvedValue({ PostContent: [row('offered', null)] })
  const settings = { chooseName: () => Promise.resolve({ ParameterExtValue: 'name' }) } as unknown as PaymentSettings
  const choices = createPaymentFormChoosers(values, settings, () => Promise.resolve())
  void choices.chooseName()
  await vi.waitFor(() => expect(values.record.PaymentID).toBe('name'))
  expect(await choices.completeDeductions()).toBe(true)
  expect(values.record.attached.deductions).toEqual([row('offered', null)])
})

it('where the installation has no deductions, an application can be sent without them', async () => {
  delete REQUEST_URL.DeductionRegisterGetList
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract' })
  const settings = { chooseName: () => Promise.resolve({ ParameterExtValue: 'name' }) } as unknown as PaymentSettings
  const choices = createPaymentFormChoosers(values, settings, () => Promise.resolve())
  post.mockRejectedValue(new Error('no address'))
  await choices.chooseName()
  expect(await choices.completeDeductions()).toBe(true)
})

it('deductions that could not be loaded are ticked in their chooser, and stay away if the user removes them there', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'former' })
  const settings = { chooseName: () => Promise.resolve({ ParameterExtValue: 'name' }) } as unknown as PaymentSettings
  const choices = createPaymentFormChoosers(values, settings, () => Promise.resolve())
  post.mockRejectedValue(new Error('no network'))
  await choices.chooseName()
  memoryPhone.toasts.length = 0
  await choices.changeDeductions()
  expect([memoryPhone.toasts, isChooserOpen()]).toEqual([['获取扣款列表失败'], false])
  post.mockResolvedValue({ PostContent: [row('offered', null)] })
  const choosing = choices.changeDeductions()
  await vi.waitFor(() => expect(isChooserOpen()).toBe(true))
  expect(values.record.attached.deductions).toEqual([row('offered', null)])
  EventUtil.trigger('_o_a_s_d_k_', [])
  await choosing
  expect([await choices.completeDeductions(), values.record.attached.deductions]).toEqual([true, []])
})

it('after the same payment name was chosen again, the deductions are sent as the user has left them', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name' })
  const settings = { chooseName: () => Promise.resolve({ ParameterExtValue: 'name' }) } as unknown as PaymentSettings
  const choices = createPaymentFormChoosers(values, settings, () => Promise.resolve())
  post.mockResolvedValue({ PostContent: [row('offered', null)] })
  await choices.chooseName()
  expect([await choices.completeDeductions(), values.record.attached.deductions]).toEqual([true, []])
})

it('a tap on the bank account waits until the accounts of the company have loaded', async () => {
  const choices = createPaymentFormChoosers(emptyDocumentValues(emptyPayment()), {} as PaymentSettings, () =>
    Promise.resolve(),
  )
  const list = vi.spyOn(NativeUI, 'showList').mockResolvedValue(null)
  post.mockReturnValue(new Promise(() => {}))
  void choices.chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID: 'contract', PartyBID: 'firm' })
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('ZavivivuvuGetBrankList', expect.anything()))
  post.mockResolvedValue({ PostContent: [{ BankNumber: '6222' }] })
  await choices.chooseCard()
  expect(list).toHaveBeenCalledWith([expect.objectContaining({ BankNumber: '6222' })], 'text')
})

it('a stored application offers the accounts of its company, though no contract was chosen in the form', async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PartyBOrgID: 'firm' })
  const list = vi.spyOn(NativeUI, 'showList').mockResolvedValue(null)
  post.mockResolvedValue({ PostContent: [{ BankNumber: '6222' }] })
  await createPaymentFormChoosers(values, {} as PaymentSettings, vi.fn()).chooseCard()
  expect(list).toHaveBeenLastCalledWith([expect.objectContaining({ BankNumber: '6222' })], 'text')
})

it('the list offers the accounts for the contract chosen last, even if those for an earlier one arrive later', async () => {
  const choices = createPaymentFormChoosers(emptyDocumentValues(emptyPayment()), {} as PaymentSettings, () =>
    Promise.resolve(),
  )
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

it("if the offered deductions can't be read, choosing another contract removes the former ones", async () => {
  const values = emptyDocumentValues({ ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name' })
  values.record.attached.deductions = [row('picked', null)]
  post.mockRejectedValue(new Error('no network'))
  const chosen = createPaymentFormChoosers(values, {} as PaymentSettings, vi.fn()).chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID: 'other', PartyBID: 'firm' })
  await chosen
  expect(values.record.attached.deductions).toEqual([])
})

it.each([
  [3_870_000, 1_204_512.3, '31.12'],
  [400, 100, '25.00'],
  [0, 100, 0],
  [undefined, 100, 0],
])('for a contract price of %s, of which %s is paid, the paid ratio is %s', (SumPrice, LastCumulativeAmount, ratio) => {
  expect(paymentFieldsOfContract({ SumPrice, LastCumulativeAmount } as IncContract).CumulativePaymentRatio).toBe(ratio)
})

it.each([
  ['a stored application replaces the output values of a former contract', 'stored', [1000, 200]],
  ['a new application keeps the output values that came with its contract', undefined, [50, null]],
])('after the type has changed to progress payment, %s', async (_, OutputPaymentID, [before, since]) => {
  const record = { ...emptyPayment(), OutputPaymentID, IncContractID: 'contract', PreCumulativeOutputValue: 50 }
  const values = emptyDocumentValues(record)
  const settings = { chooseType: () => Promise.resolve({ ParameterExtValue: PROGRESS_PAYMENT_TYPE_ID }) }
  const contracts = ['other', 'contract'].map((IncContractID, place) => ({
    IncContractID,
    LastCumulativeValue: place * 1000,
    NewOutputValue: place * 200,
  }))
  post.mockResolvedValue({ PostContent: { Items: contracts, CurrentPage: 1, TotalPages: 1, TotalItems: 2 } })
  await createPaymentFormChoosers(values, settings as unknown as PaymentSettings, vi.fn()).chooseType()
  expect(values.record).toMatchObject({ PreCumulativeOutputValue: before, NewCumulativeOutputValue: since })
})

it.each([
  ['the same contract again keeps the bank account and the deductions', 'contract', '6222', 'picked'],
  ['another contract renews the bank account and the deductions', 'other', '', 'offered'],
])('choosing %s', async (_, IncContractID, BankNumber, deduction) => {
  const record = { ...emptyPayment(), IncContractID: 'contract', PaymentID: 'name', BankNumber: '6222' }
  const values = emptyDocumentValues(record)
  values.record.attached.deductions = [row('picked', null)]
  post.mockResolvedValue({ PostContent: [row('offered', null)] })
  const renewTaxes = vi.fn()
  const chosen = createPaymentFormChoosers(values, {} as PaymentSettings, renewTaxes).chooseContract()
  EventUtil.trigger('_o_a_s_c_', { IncContractID, PartyBID: 'firm' })
  await chosen
  expect(values.record).toMatchObject({ BankNumber, attached: { deductions: [row(deduction, null)] } })
  expect(renewTaxes).toHaveBeenCalledWith(IncContractID, IncContractID === 'other')
})
