import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { DocumentUser } from './support/documents'
import { makePdf } from './support/pdf'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const NAME = '5#楼屋面女儿墙加高'
const NOTICE = 'projectContactDetail'
const COMPLETION = 'projectCompleteDetail'

let server: SampleServer
let contractor: DocumentUser
let supervisor: DocumentUser
let owner: DocumentUser
let office: DocumentUser
let photo: string
let pdf: string

beforeAll(async () => {
  server = await startSite()
  const numbers = ['13800000003', '13800000002', '13800000001', '13800000006']
  ;[contractor, supervisor, owner, office] = (
    await Promise.all(numbers.map((number) => TestPhone.signedIn(server, number)))
  ).map((phone) => new DocumentUser(phone)) as [DocumentUser, DocumentUser, DocumentUser, DocumentUser]
  const { folder, page } = contractor.phone
  photo = await writePhoto(page, join(folder, 'photo.jpg'), { width: 1600, height: 1200 })
  pdf = join(folder, '设计图.pdf')
  writeFileSync(pdf, makePdf(2))
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner, office].map(({ phone }) => phone.close()))
  await server.close()
})

it('a site visa that was rejected once is corrected, and approved by all of its approvers', async () => {
  await contractor.phone.open('visaIndex')
  const list = await contractor.page('visaIndex')
  await list.getByRole('button', { name: '新增' }).click()
  await contractor.fromList('新增增减通知单')
  let form = await contractor.page('addProjectContact')
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (
    await contractor.page('selectContractList')
  )
    .getByText(/施工总承包合同/)
    .first()
    .click()
  form = await contractor.page('addProjectContact')
  await contractor.type(form, '变更名称', NAME)
  await contractor.phone.goBack()
  await contractor.answerDialog('继续编辑')
  await contractor.page('addProjectContact')
  await contractor.addPhoto(form.locator('.pic-add'), 'addProjectContact', photo)
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(pdf)
  await form.getByText('设计图').first().waitFor()
  await form.getByRole('button', { name: '保存草稿' }).click()

  await contractor.page('visaIndex')
  await list.getByRole('listitem').filter({ hasText: NAME }).click()
  form = await contractor.page('addProjectContact')
  await form.getByText('设计图').first().waitFor()
  await form.locator('.photos').getByRole('button', { name: '第1张', exact: true }).waitFor()
  await contractor.pick(form, /变更原因/, '现场条件变化')
  await form.getByRole('button', { name: /涉及专业/ }).click()
  await (await contractor.page('selectRelatedMajors')).getByText('土建', { exact: true }).click()
  await contractor.tapTitleButton('确定')
  form = await contractor.page('addProjectContact')
  await contractor.pick(form, /变更部位施工阶段/, '主体施工')
  await contractor.type(form, '供应商申报金额', '2100.05')
  for (const day of ['预计开工日期', '预计完工日期']) await contractor.takeToday(form, day)
  for (const text of ['变更部位现场实施情况', '变更内容', '详细原因'])
    await contractor.type(form, text, `${text}：加高 300 mm`)
  for (const [place, category, amount] of [
    [1, '建筑服务', '1780.10'],
    [2, '设备材料', '319.95'],
  ] as const) {
    await form.getByRole('button', { name: '添加明细行' }).click()
    await contractor.pick(form, '请选择税率', category)
    await form.getByLabel(`分摊金额 ${place}`).fill(amount)
  }
  await contractor.pickPerson(form, 'addProjectContact', '监理工程师', '陈立群')
  await contractor.pickPerson(form, 'addProjectContact', '甲方工程师', '周敏')
  await contractor.tapTitleButton('提交')
  await contractor.page('visaIndex')
  await list.getByRole('listitem').filter({ hasText: NAME }).filter({ hasText: '项目现场确认中' }).waitFor()

  await supervisor.openWaiting(NAME, NOTICE)
  await supervisor.decide(NOTICE, '审批不通过', '高建军')

  await contractor.openWaiting(NAME, NOTICE)
  await (await contractor.page(NOTICE)).getByRole('button', { name: '编辑' }).click()
  form = await contractor.page('addProjectContact')
  await contractor.type(form, '详细原因', '防水收头高度不足，按规范加高')
  await contractor.tapTitleButton('提交')
  await contractor.decide(NOTICE, '重新发起')

  await supervisor.goBack('businessApproval')
  await supervisor.goBack('console')
  await (await supervisor.openWaiting(NAME, NOTICE)).getByText('防水收头高度不足，按规范加高').waitFor()
  await supervisor.decide(NOTICE, '审批通过')
  const notice = await owner.openWaiting(NAME, NOTICE)
  await notice.getByPlaceholder('指令内容').fill('加高后重做防水收头')
  await owner.decide(NOTICE, '审批通过')
  await office.openWaiting(NAME, NOTICE)
  await office.decide(NOTICE, '审批通过')
  await (await office.page(NOTICE)).getByText('审批通过', { exact: true }).first().waitFor()
})

it('the completion of a site visa is made from its order, and priced by the quantities that the owner has checked', async () => {
  await contractor.goBack('businessApproval')
  await contractor.goBack('visaIndex')
  const list = await contractor.page('visaIndex')
  await list.getByRole('button', { name: '新增' }).click()
  await contractor.fromList('新增签证确认单')
  let form = await contractor.page('addProjectComplete')
  await form.getByRole('button', { name: /对应变更/ }).click()
  await (await contractor.page('selectProjectContact')).getByText(NAME).click()
  form = await contractor.page('addProjectComplete')
  await form.getByText(`${NAME}指令单`).waitFor()
  await contractor.type(form, '申报金额', '1548.64')
  for (const day of ['施工开始日期', '施工结束日期']) await contractor.takeToday(form, day)
  await contractor.type(form, '完工情况描述', '已完成')
  await form.getByRole('button', { name: /工程量清单/ }).click()
  const bill = await contractor.page('completeItemList')
  const lines = [
    ['砌体', 'm³', '12.345', '86.5'],
    ['抹灰', 'm²', '3.2', '150.25'],
    ['扣除原做法', 'm', '-1.25', '42.4'],
  ]
  for (const [place, texts] of lines.entries()) {
    await bill.getByRole('button', { name: '添加明细行' }).click()
    const inputs = bill.getByRole('group', { name: `${place + 1}.` }).getByRole('textbox')
    for (const [field, text] of texts.entries()) await inputs.nth(field).fill(text)
  }
  await contractor.tapTitleButton('保存')
  form = await contractor.page('addProjectComplete')
  await contractor.pickPerson(form, 'addProjectComplete', '新增人员', '周敏')
  await contractor.tapTitleButton('提交')
  await contractor.page('visaIndex')

  await owner.goBack('businessApproval')
  await owner.goBack('console')
  const completion = await owner.openWaiting(NAME, COMPLETION)
  await completion.getByText('3条明细,合计：1,495.6425').click()
  const itemList = await owner.page('completeItemList')
  const fields = (label: string) => itemList.locator('.van-field').filter({ hasText: label })
  const words = (place: number) => fields('核实内容').nth(place).locator('textarea')
  for (const place of [0, 2]) await words(place).fill('与现场一致')
  // Types with the keyboard and saves while the field still has the focus.
  await fields('核实工程量').nth(1).locator('input').selectText()
  await owner.phone.page.keyboard.type('0')
  await owner.tapTitleButton('保存')
  await owner.phone.waitForToast('核实为0，请写明原因')
  await words(1).fill('未施工')
  await owner.tapTitleButton('保存')
  await owner.decide(COMPLETION, '审批通过')
  await list.getByRole('button', { name: '增减通知单' }).click()
  await list.locator('.panel').getByText('签证确认单').click()
  await list.getByRole('listitem').filter({ hasText: NAME }).click()
  await (await contractor.page(COMPLETION)).getByText('3条明细').click()
  await (await contractor.page('completeItemList')).getByText('未施工').waitFor()

  await office.goBack('businessApproval')
  await office.goBack('console')
  await office.openWaiting(NAME, COMPLETION)
  for (const state of ['待确价审批', '确价审批中', '已确价']) {
    const detail = await office.page(COMPLETION)
    await detail.getByRole('button', { name: '审批通过', exact: true }).click()
    await (await office.page('communicate')).getByRole('button', { name: '提交' }).click()
    await (await office.page(COMPLETION)).getByText(state, { exact: true }).waitFor()
  }
  await (await office.page(COMPLETION)).getByText('1,014.84').waitFor()
})
