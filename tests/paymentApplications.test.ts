import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Frame } from 'playwright-core'
import type { SampleServer } from '../server/start'
import { Documents } from './support/documents'
import { makePdf } from './support/pdf'
import { ADDRESS, startSite, TestPhone } from './support/site'

const THEME = '桩基工程第一次进度款'
const SCOPE = '桩基工程全部工程内容'
const FORM = 'outputValuePaymentAdd'
const DETAIL = 'outputValuePaymentDetail'
const SETTLEMENT = 'contractSettlementDetail'

let server: SampleServer
let contractor: Documents
let supervisor: Documents
let owner: Documents
let office: Documents
let pdf: string

beforeAll(async () => {
  server = await startSite()
  const numbers = ['13800000003', '13800000002', '13800000001', '13800000006']
  ;[contractor, supervisor, owner, office] = (await Promise.all(numbers.map((number) => TestPhone.signedIn(server, number))))
    .map((phone) => new Documents(phone)) as [Documents, Documents, Documents, Documents]
  pdf = join(contractor.phone.folder, '付款申请书.pdf')
  writeFileSync(pdf, makePdf(1))
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner, office].map(({ phone }) => phone.close()))
  await server.close()
})

async function chooseContract(form: Frame, route: string) {
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (await contractor.page('selectContractList')).getByText(/桩基工程施工合同/).first().click()
  return contractor.page(route)
}

/** A photo of an invoice that hangs on the company's web site. */
async function photographInvoice(number: string) {
  const page = await contractor.phone.context.newPage()
  await page.goto(`${ADDRESS}/Morv.Html.Website/invoices`)
  const path = join(contractor.phone.folder, `${number}.png`)
  await page.locator('section', { hasText: number }).screenshot({ path })
  await page.close()
  return path
}

it('a payment is drafted, sent back, corrected and approved, and its invoice is registered', async () => {
  await contractor.phone.open('outputValuePayment')
  const list = await contractor.page('outputValuePayment')
  await list.getByRole('button', { name: '新增产值及付款申请' }).click()
  let form = await chooseContract(await contractor.page(FORM), FORM)
  await contractor.type(form, '申报主题', THEME)
  await contractor.pick(form, /款项类型/, '进度款')
  await contractor.pick(form, /款项名称/, '工程进度款')
  await form.getByText('本次新增产值').waitFor()
  const deductions = form.locator('section').filter({ hasText: '相关扣款' })
  await deductions.getByRole('button', { name: '删除施工用水水费' }).click()
  const pilings = form.locator('section').filter({ hasText: '相关桩基申报记录' })
  await pilings.getByRole('button', { name: '添加', exact: true }).click()
  await (await contractor.page('selectPileRecordList')).getByText('ZJ-2026-002').click()
  await contractor.confirm('确定')
  form = await contractor.page(FORM)
  await pilings.getByText('ZJ-2026-002').waitFor()
  await form.getByRole('button', { name: /银行卡号/ }).click()
  const card = (await contractor.phone.view('list')).getByText(/^\d{19} /).first()
  const cardNumber = (await card.textContent())!.split(' ')[0]!
  await card.click()
  await form.getByRole('button', { name: '保存草稿' }).click()

  await contractor.page('outputValuePayment')
  await list.getByRole('listitem').filter({ hasText: THEME }).click()
  form = await contractor.page(FORM)
  await form.getByText('临时用电电费').waitFor()
  await form.getByText(cardNumber, { exact: true }).waitFor()
  await contractor.confirm('提交')
  await contractor.phone.page.getByText('累计产值（含税）').waitFor()
  await contractor.type(form, '累计产值(含税)', '9000.5')
  await contractor.type(form, '本次申请金额(含税)', '341.09')
  await form.getByRole('button', { name: '添加明细行' }).click()
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(pdf)
  for (const name of ['陈立群', '周敏']) await contractor.pickPerson(form, FORM, '新增人员', name)
  await contractor.confirm('提交')
  await contractor.page('outputValuePayment')
  await list.getByRole('listitem').filter({ hasText: THEME }).filter({ hasText: '项目现场确认中' }).waitFor()

  await supervisor.openWaiting(THEME, DETAIL)
  await supervisor.decide(DETAIL, '审批通过')
  let detail = await owner.openWaiting(THEME, DETAIL)
  for (const text of ['ZJ-2026-002', cardNumber, '9,000.50', '建筑服务', '付款申请书.pdf']) await detail.getByText(text).first().waitFor()
  await detail.getByRole('button', { name: '添加', exact: true }).first().click()
  await (await owner.page('outputValuePaymentDeductionList')).getByText('施工用水水费').click()
  await owner.confirm('确定')
  detail = await owner.page(DETAIL)
  await detail.getByRole('button', { name: '删除施工用水水费' }).waitFor()
  await owner.decide(DETAIL, '审批不通过', '高建军')

  detail = await contractor.openWaiting(THEME, DETAIL)
  await detail.getByText('施工用水水费').waitFor()
  await detail.getByRole('button', { name: '编辑' }).click()
  form = await contractor.page('outputValuePaymentEdit')
  await contractor.type(form, '申报说明', '已按现场计量更正')
  await contractor.confirm('提交')
  await (await contractor.page(DETAIL)).getByText('已按现场计量更正').waitFor()
  await contractor.decide(DETAIL, '重新发起')

  for (const person of [supervisor, owner]) {
    await person.goBack('businessApproval')
    await person.goBack('console')
  }
  for (const person of [supervisor, owner, office]) {
    await person.openWaiting(THEME, DETAIL)
    await person.decide(DETAIL, '审批通过')
  }
  await (await office.page(DETAIL)).getByText('审批通过', { exact: true }).first().waitFor()

  await contractor.goBack('businessApproval')
  await contractor.goBack('outputValuePayment')
  await contractor.goBack('console')
  await contractor.phone.open('console/messageList')
  await (await contractor.page('console/messageList')).getByText('付款申请已通过，请登记发票').first().click()
  await registerInvoice()
})

async function registerInvoice() {
  const ROUTE = 'invoiceRegisterAdd'
  let form = await contractor.page(ROUTE)
  await contractor.takePhoto(form, ROUTE, await photographInvoice('30279101'))
  const typed = (label: string) => form.locator('.van-field').filter({ hasText: label }).locator('input').inputValue()
  await expect.poll(() => typed('发票编号')).toBe('30279101')
  expect([await typed('发票代码'), await typed('开票金额')]).toEqual(['3300262130', '4000'])
  form = await chooseContract(form, ROUTE)
  await contractor.pick(form, /业务类型/, '预收')
  await contractor.pick(form, /票据类型/, '增值税专用发票')
  await contractor.pick(form, /款项类型/, '进度款')
  await form.getByRole('button', { name: /业务对接人/ }).click()
  await (await contractor.page('onlinePeopleSelect')).getByText('周敏').click()
  form = await contractor.page(ROUTE)
  await form.getByRole('button', { name: '添加明细行' }).click()
  await expect.poll(() => typed('增值税（专票）税额')).toBe('360')
  await contractor.confirm('提交')
  await contractor.page('console/messageList')

  await contractor.phone.open('invoiceRegister')
  await (await contractor.page('invoiceRegister')).getByRole('listitem').filter({ hasText: '30279101' }).click()
  await (await contractor.page('invoiceRegisterDetail')).getByText('2026-12-08').waitFor()
}

it('a settlement goes from its draft to its approval', async () => {
  await contractor.goBack('invoiceRegister')
  await contractor.phone.open('contractSettlementIndex')
  const list = await contractor.page('contractSettlementIndex')
  await list.getByRole('button', { name: '新增合同结算' }).click()
  const ROUTE = 'contractSettlementAdd'
  let form = await chooseContract(await contractor.page(ROUTE), ROUTE)
  await contractor.pick(form, /结算类型/, '竣工结算')
  await contractor.type(form, '预估金额(元)', '341.09')
  await contractor.type(form, '结算范围', SCOPE)
  await form.getByRole('button', { name: '保存草稿' }).click()

  await contractor.page('contractSettlementIndex')
  await list.getByRole('listitem').filter({ hasText: '桩基工程施工合同' }).click()
  form = await contractor.page(ROUTE)
  await contractor.type(form, '累计应付进度款', '100')
  await form.getByRole('button', { name: '添加明细行' }).click()
  await contractor.pickPerson(form, ROUTE, '新增人员', '陈立群')
  await contractor.confirm('提交')
  await contractor.page('contractSettlementIndex')
  await list.getByRole('listitem').filter({ hasText: '桩基工程施工合同' }).filter({ hasText: '项目现场确认中' }).waitFor()

  for (const person of [supervisor, office]) {
    await person.goBack('businessApproval')
    await person.goBack('console')
    const detail = await person.openWaiting('桩基工程施工合同', SETTLEMENT)
    await detail.getByText(SCOPE).waitFor()
    await person.decide(SETTLEMENT, '审批通过')
  }
  await (await office.page(SETTLEMENT)).getByText('审批通过', { exact: true }).first().waitFor()
})
