import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { Documents } from './support/documents'
import { makePdf } from './support/pdf'
import { startSite, TestPhone } from './support/site'

const THEME = '桩基工程第一次进度款'
const FORM = 'outputValuePaymentAdd'
const DETAIL = 'outputValuePaymentDetail'

let server: SampleServer
let contractor: Documents
let supervisor: Documents
let owner: Documents
let office: Documents

beforeAll(async () => {
  server = await startSite()
  const numbers = ['13800000003', '13800000002', '13800000001', '13800000006']
  ;[contractor, supervisor, owner, office] = (await Promise.all(numbers.map((number) => TestPhone.signedIn(server, number))))
    .map((phone) => new Documents(phone)) as [Documents, Documents, Documents, Documents]
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner, office].map(({ phone }) => phone.close()))
  await server.close()
})

it('a payment is drafted, submitted, corrected in its deductions by the owner, and approved', async () => {
  await contractor.phone.open('outputValuePayment')
  const list = await contractor.page('outputValuePayment')
  await list.getByRole('button', { name: '新增产值及付款申请' }).click()
  let form = await contractor.page(FORM)
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (await contractor.page('selectContractList')).getByText(/桩基工程施工合同/).first().click()
  form = await contractor.page(FORM)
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
  await form.getByRole('button', { name: '保存草稿' }).click()

  await contractor.page('outputValuePayment')
  await list.getByRole('listitem').filter({ hasText: THEME }).click()
  form = await contractor.page(FORM)
  await form.getByText('临时用电电费').waitFor()
  await contractor.confirm('提交')
  await contractor.phone.page.getByText('累计产值（含税）').waitFor()
  await contractor.type(form, '累计产值(含税)', '9000.5')
  await contractor.type(form, '本次申请金额(含税)', '341.09')
  await form.getByRole('button', { name: '添加明细行' }).click()
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  const pdf = join(contractor.phone.folder, '付款申请书.pdf')
  writeFileSync(pdf, makePdf(1))
  await (await chooser).setFiles(pdf)
  for (const name of ['陈立群', '周敏']) await contractor.pickPerson(form, FORM, '新增人员', name)
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (await contractor.page('selectContractList')).getByText(/桩基工程施工合同/).first().click()
  form = await contractor.page(FORM)
  await form.getByRole('button', { name: '添加明细行' }).click()
  await form.getByRole('button', { name: /银行卡号/ }).click()
  await (await contractor.phone.view('list')).getByText(/^6222/).first().click()
  await contractor.confirm('提交')
  await contractor.page('outputValuePayment')
  await list.getByRole('listitem').filter({ hasText: THEME }).filter({ hasText: '项目现场确认中' }).waitFor()

  await supervisor.openWaiting(THEME, DETAIL)
  await supervisor.decide(DETAIL, '审批通过')
  const detail = await owner.openWaiting(THEME, DETAIL)
  await detail.getByText('ZJ-2026-002').waitFor()
  await detail.getByRole('button', { name: '删除临时用电电费' }).click()
  await (await owner.phone.view('dialog')).getByText('确定', { exact: true }).click()
  await detail.getByRole('button', { name: '删除临时用电电费' }).waitFor({ state: 'detached' })
  await owner.decide(DETAIL, '审批通过')
  await office.openWaiting(THEME, DETAIL)
  await office.decide(DETAIL, '审批通过')
  await (await office.page(DETAIL)).getByText('审批通过', { exact: true }).first().waitFor()
})
