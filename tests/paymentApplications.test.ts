import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Frame } from 'playwright-core'
import type { SampleServer } from '../server/start'
import { breakNetwork } from './support/brokenLine'
import { PAYMENT_DETAIL_ROUTE, PaymentUser } from './support/payments'
import { makePdf } from './support/pdf'
import { signInWithoutPhone } from './support/requests'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

const THEME = '桩基工程第一次进度款'
const PILING = 'ZJ-2026-002'
const SCOPE = '桩基工程全部工程内容'
const FORM = 'outputValuePaymentAdd'
const SETTLEMENT = 'contractSettlementDetail'
const DEDUCTIONS = ['临时用电电费', '安全帽佩戴检查罚款', '成品保护不到位', '现场清洁罚款', '甲供材料超领']
/** A deduction that the contractor removes and the owner adds again. */
const WATER = '施工用水水费'

let server: SampleServer
let contractor: PaymentUser
let supervisor: PaymentUser
let owner: PaymentUser
let office: PaymentUser
let pdf: string

beforeAll(async () => {
  server = await startSite()
  const numbers = ['13800000003', '13800000002', '13800000001', '13800000006']
  ;[contractor, supervisor, owner, office] = (await Promise.all(
    numbers.map(
      async (number) =>
        new PaymentUser(await TestPhone.signedIn(server, number), await signInWithoutPhone(server.url, number)),
    ),
  )) as [PaymentUser, PaymentUser, PaymentUser, PaymentUser]
  pdf = join(contractor.phone.folder, '付款申请书.pdf')
  writeFileSync(pdf, makePdf(1))
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner, office].map(({ phone }) => phone.close()))
  await server.close()
})

async function chooseContract(form: Frame, route: string) {
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (
    await contractor.page('selectContractList')
  )
    .getByText(/桩基工程施工合同/)
    .first()
    .click()
  return contractor.page(route)
}

/** Saves a picture of an invoice from the sample company's web site. Returns its path. */
async function photographInvoice(number: string) {
  const page = await contractor.phone.context.newPage()
  await page.goto(`${SITE_ADDRESS}/Morv.Html.Website/invoices`)
  const path = join(contractor.phone.folder, `${number}.png`)
  await page.locator('section', { hasText: number }).screenshot({ path })
  await page.close()
  return path
}

/** The user who has to act on the application, with his buttons and his newest message. */
interface Turn {
  of: PaymentUser
  buttons: string[]
  news: string
}

/** Expects this state on all phones, and the application in the lists of those who have acted or have to act. */
async function expectSeen(id: string, state: string, deductions: string[], acted: PaymentUser[], turn?: Turn) {
  const people = [contractor, supervisor, owner, office]
  await Promise.all(people.map((person) => person.refresh()))
  const expected = people.map((person) => ({
    state,
    attached: [PILING, ...deductions].sort(),
    buttons: person === turn?.of ? turn.buttons : [],
    binds: person === turn?.of && [owner, office].includes(person),
  }))
  await expect.poll(() => Promise.all(people.map((person) => person.readOpenApplication()))).toEqual(expected)
  const reminders = await Promise.all(people.map((person) => person.reminders(id)))
  expect(reminders.map(({ places }) => places)).toEqual(
    people.map((person) => (person === turn?.of ? ['待审批', '待办'] : acted.includes(person) ? ['已审批'] : [])),
  )
  if (turn) await expect.poll(async () => (await turn.of.reminders(id)).news).toBe(turn.news)
}

/** Saves a payment application as a draft. The first response is lost, and the draft saved again. */
async function draftPayment() {
  await contractor.phone.open('outputValuePayment')
  const list = await contractor.page('outputValuePayment')
  await list.getByRole('button', { name: '新增产值及付款申请' }).click()
  let form = await chooseContract(await contractor.page(FORM), FORM)
  await contractor.type(form, '申报主题', THEME)
  await contractor.pick(form, /款项类型/, '进度款')
  await contractor.pick(form, /款项名称/, '工程进度款')
  await form.getByText('本次新增产值').waitFor()
  const deductions = form.locator('section').filter({ hasText: '相关扣款' })
  await deductions.getByRole('button', { name: `删除${WATER}` }).click()
  await form.getByRole('button', { name: /银行卡号/ }).click()
  const card = (await contractor.phone.view('list')).getByText(/^\d{19} /).first()
  const cardNumber = (await card.textContent())!.split(' ')[0]!
  await card.click()
  // The same choices again must keep the deductions and the bank account.
  await contractor.pick(form, /款项名称/, '工程进度款')
  form = await chooseContract(form, FORM)
  const mend = breakNetwork(server, { action: 'OutputPayment/Create', after: true })
  await form.getByRole('button', { name: '保存草稿' }).click()
  await contractor.phone.waitForToast('保存失败')
  mend()
  await form.getByRole('button', { name: '保存草稿' }).click()
  await contractor.page('outputValuePayment')
  return { list, cardNumber }
}

it('a payment application is rejected, corrected and approved, and its invoice is registered', async () => {
  const { list, cardNumber } = await draftPayment()
  const row = list.getByRole('listitem').filter({ hasText: THEME })
  await row.click()
  let form = await contractor.page(FORM)
  for (const text of [DEDUCTIONS[0]!, cardNumber]) await form.getByText(text, { exact: true }).waitFor()
  const pilings = form.locator('section').filter({ hasText: '相关桩基申报记录' })
  await pilings.getByRole('button', { name: '添加', exact: true }).click()
  await (await contractor.page('selectPileRecordList')).getByText(PILING).click()
  await contractor.tapTitleButton('确定')
  form = await contractor.page(FORM)
  await pilings.getByText(PILING).waitFor()
  const others = [supervisor, owner, office]
  expect(await Promise.all(others.map((person) => person.find(THEME)))).toEqual([undefined, undefined, undefined])
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('累计产值（含税）')
  await contractor.type(form, '累计产值(含税)', '9000.5')
  await contractor.type(form, '本次申请金额(含税)', '341.09')
  await form.getByRole('button', { name: '添加明细行' }).click()
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(pdf)
  for (const name of ['陈立群', '周敏']) await contractor.pickPerson(form, FORM, '新增人员', name)
  await contractor.tapTitleButton('提交')
  await contractor.page('outputValuePayment')
  await row.filter({ hasText: '项目现场确认中' }).click()

  const id = (await office.find(THEME))!.OutputPaymentID!
  await Promise.all([
    contractor.page(PAYMENT_DETAIL_ROUTE),
    supervisor.openWaiting(THEME, PAYMENT_DETAIL_ROUTE),
    ...[owner, office].map((person) => person.phone.open(`${PAYMENT_DETAIL_ROUTE}?OutputPaymentID=${id}`)),
  ])
  const [decisions, waiting] = [['审批通过', '审批不通过'], '有单据待您审批']
  const supervisorsTurn = { of: supervisor, buttons: decisions, news: `${THEME}待审批` }
  const ownersTurn = { of: owner, buttons: decisions, news: waiting }
  await expectSeen(id, '项目现场确认中', DEDUCTIONS, [contractor], supervisorsTurn)
  await supervisor.decide(PAYMENT_DETAIL_ROUTE, '审批通过')
  await expectSeen(id, '项目现场确认中', DEDUCTIONS, [contractor, supervisor], ownersTurn)

  const detail = await owner.page(PAYMENT_DETAIL_ROUTE)
  for (const text of [PILING, cardNumber, '9,000.50', '建筑服务', '付款申请书.pdf'])
    await detail.getByText(text).first().waitFor()
  await detail.getByRole('button', { name: '添加', exact: true }).first().click()
  await (await owner.page('outputValuePaymentDeductionList')).getByText(WATER).click()
  await owner.tapTitleButton('确定')
  await owner.page(PAYMENT_DETAIL_ROUTE)
  await detail.getByRole('button', { name: `删除${WATER}` }).waitFor()
  await owner.decide(PAYMENT_DETAIL_ROUTE, '审批不通过', '高建军')
  const all = [...DEDUCTIONS, WATER]
  await expectSeen(id, '审批不通过', all, [supervisor, owner], {
    of: contractor,
    buttons: ['重新发起', '编辑'],
    news: '单据被驳回',
  })

  await (await contractor.page(PAYMENT_DETAIL_ROUTE)).getByRole('button', { name: '编辑' }).click()
  form = await contractor.page('outputValuePaymentEdit')
  await form.getByText(PILING).waitFor()
  await contractor.type(form, '申报说明', '已按现场计量更正')
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('内容已保存，请打开单据重新发起')
  await (await contractor.page(PAYMENT_DETAIL_ROUTE)).getByText('已按现场计量更正').waitFor()
  await contractor.decide(PAYMENT_DETAIL_ROUTE, '重新发起')
  await expectSeen(id, '项目现场确认中', all, [contractor, owner], supervisorsTurn)

  await supervisor.decide(PAYMENT_DETAIL_ROUTE, '审批通过')
  await expectSeen(id, '项目现场确认中', all, [contractor, supervisor], ownersTurn)
  await owner.decide(PAYMENT_DETAIL_ROUTE, '审批通过')
  await expectSeen(id, '甲方内部审批中', all, [contractor, supervisor, owner], {
    of: office,
    buttons: decisions,
    news: waiting,
  })
  await office.decide(PAYMENT_DETAIL_ROUTE, '审批通过')
  await expectSeen(id, '审批通过', all, [contractor, supervisor, owner, office])

  await contractor.phone.open('console/messageList')
  await (await contractor.page('console/messageList')).getByText('付款申请已通过，请登记发票').first().click()
  await registerInvoice()
})

async function registerInvoice() {
  const ROUTE = 'invoiceRegisterAdd'
  let form = await contractor.page(ROUTE)
  await contractor.addPhoto(form.locator('.pic-add'), ROUTE, await photographInvoice('30279101'))
  const typed = (label: string) =>
    form.locator('.van-field').filter({ hasText: label }).getByRole('textbox').inputValue()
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
  const mend = breakNetwork(server, { action: 'InvoiceRegister/Create', after: true })
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('提交失败')
  mend()
  await contractor.tapTitleButton('提交')
  await contractor.page('console/messageList')

  await contractor.phone.open('invoiceRegister')
  await (await contractor.page('invoiceRegister')).getByRole('listitem').filter({ hasText: '30279101' }).click()
  await (await contractor.page('invoiceRegisterDetail')).getByText('2026-12-08').waitFor()
}

it('a contract settlement that was saved as a draft is submitted and approved', async () => {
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
  await contractor.tapTitleButton('提交')
  await contractor.page('contractSettlementIndex')
  for (const name of ['筛选', '竣工结算', '确定']) await list.getByRole('button', { name, exact: true }).click()
  await list.getByRole('listitem').filter({ hasNotText: '竣工结算' }).first().waitFor({ state: 'detached' })
  await list
    .getByRole('listitem')
    .filter({ hasText: '桩基工程施工合同' })
    .filter({ hasText: '项目现场确认中' })
    .waitFor()

  await supervisor.openWaiting('桩基工程施工合同', SETTLEMENT)
  await supervisor.decide(SETTLEMENT, '审批通过')
  await office.goBack('console')
  await (await office.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
  await office.phone.inFront('needHandle')
  const todos = (await office.phone.view('needHandle')).getByRole('listitem').filter({ hasText: '桩基工程施工合同' })
  await todos.first().waitFor()
  const open = await todos.count()
  await todos.first().click()
  const detail = await office.page(SETTLEMENT)
  await detail.getByText(SCOPE).waitFor()
  await office.decide(SETTLEMENT, '审批通过')
  await detail.getByText('审批通过', { exact: true }).first().waitFor()
  await office.goBack('needHandle')
  await expect.poll(() => todos.count()).toBe(open - 1)
})
