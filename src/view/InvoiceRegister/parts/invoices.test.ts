import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { roundedAmountBeforeTax } from '@/components/approval'
import { sumOfLineTaxes, useInvoiceForm, useInvoiceTaxAmount } from './invoiceForm'
import { parseChineseDate, recognisedInvoiceFields, recogniseInvoicePhoto } from './recognition'

const { GetParameter, recognition } = vi.hoisted(() => ({ GetParameter: vi.fn(), recognition: vi.fn() }))
vi.mock('@/services/workflow', async (original) => ({ ...(await original<object>()), GetParameter }))
vi.mock('@/services/invoices', async (original) => ({
  ...(await original<object>()),
  InvoiceRegisterInvoiceRecognition: recognition,
}))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

beforeEach(() => memoryPhone.reset())

const line = (AssessAmountTax: string, TaxRate = 0) => ({
  TaxCategoryName: '',
  TaxRate,
  AssessAmountTax,
  AssessAmount: '',
})

it('the tax is calculated from the lines, until the user types his own', () => {
  const values = reactive({
    record: { TaxAmount: null as string | number | null },
    taxLines: [line('1234.56'), line('2765.44')],
  })
  const tax = effectScope().run(() => useInvoiceTaxAmount(values))!
  const [first, second] = values.taxLines as [ReturnType<typeof line>, ReturnType<typeof line>]
  first.TaxRate = 0.06
  second.TaxRate = 0.13
  expect([tax.value, ...values.taxLines.map(roundedAmountBeforeTax)]).toEqual(['433.5808', '1160.49', '2405.93'])

  tax.value = '433.58'
  second.TaxRate = 0.09
  values.taxLines.push(line('', 0.13))
  values.taxLines.at(-1)!.AssessAmountTax = '100'
  expect(tax.value).toBe('433.58')
  tax.value = ''
  expect(values.record.TaxAmount).toBeNull()
  values.taxLines.pop()
  expect(tax.value).toBe(String(sumOfLineTaxes(values.taxLines)))
  values.taxLines.splice(0)
  expect(tax.value).toBe('0')
})

it.each([
  ['2021年03月05日', '2021-03-05'],
  ['2026-3-5', '2026-03-05'],
  ['2026年02月30日', undefined],
  ['无', undefined],
  [null, undefined],
])('the recognised date "%s" becomes %s', (text, day) => expect(parseChineseDate(text)).toBe(day))

it('values that were not recognised are left out', () => {
  expect(
    recognisedInvoiceFields({ InvoiceCode: '', InvoiceNumber: '00123', InvoiceAmount: '0.00', InvoiceDate: null }),
  ).toEqual({
    InvoiceNumber: '00123',
  })
})

it.each([[null], [{}], [{ InvoiceCode: '', InvoiceAmount: '0', InvoiceDate: null }]])(
  'the user is told that the recognition failed if the server returns %j',
  async (answer) => {
    shell.files.read = () => Promise.resolve(new Blob(['picture']))
    recognition.mockResolvedValueOnce(answer)
    expect(await recogniseInvoicePhoto({ original: '_doc/invoice.jpg' })).toBeNull()
    expect(memoryPhone.toasts).toEqual(['识别失败'])
  },
)

it('a field that the user fills in during the recognition keeps his input', async () => {
  http.defaults.adapter = () => new Promise(() => {})
  shell.files.read = () => Promise.resolve(new Blob(['invoice']))
  const { form, read } = effectScope().run(useInvoiceForm)!
  form.values.photos.push({ target: '_doc/invoice.jpg' })
  let answer!: (fields: object) => void
  recognition.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const reading = read()
  form.values.record.InvoiceNumber = '00123'
  answer({ InvoiceNumber: '00128', InvoiceCode: '044' })
  await reading
  expect(form.values.record).toMatchObject({ InvoiceNumber: '00123', InvoiceCode: '044' })
})

it.each([
  ['the same contract again keeps the tax lines and the issuing firm', 'contract', 1, '砺石建设（分公司）'],
  ['another contract removes the tax lines and replaces the issuing firm', 'other', 0, '砺石建设工程有限公司'],
])('choosing %s', async (_, IncContractID, lines, firm) => {
  http.defaults.adapter = () => Promise.reject(new Error('no network'))
  const { form, choices } = effectScope().run(useInvoiceForm)!
  Object.assign(form.values.record, { IncContractID: 'contract', IssuingOffice: '砺石建设（分公司）' })
  form.values.taxLines.push(line('1234.56', 0.09))
  const chosen = choices.chooseContract()
  EventUtil.trigger('_i_a_s_c_', { IncContractID, PartyBName: '砺石建设工程有限公司' })
  await chosen
  expect(form.values.record).toMatchObject({ IncContractID, IssuingOffice: firm })
  expect(form.values.taxLines).toHaveLength(lines)
})
