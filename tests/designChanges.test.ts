import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { DocumentUser } from './support/documents'
import { makePdf } from './support/pdf'
import { startSite, TestPhone } from './support/site'

const NAME = '地下车库照明回路调整'
const NOTICE = 'designChangesContactDetail'

let server: SampleServer
let owner: DocumentUser
let supervisor: DocumentUser
let office: DocumentUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000001', '13800000002', '13800000006'].map((number) => TestPhone.signedIn(server, number)),
  )
  ;[owner, supervisor, office] = phones.map((phone) => new DocumentUser(phone)) as [
    DocumentUser,
    DocumentUser,
    DocumentUser,
  ]
})

afterAll(async () => {
  await Promise.all([owner, supervisor, office].map(({ phone }) => phone.close()))
  await server.close()
})

it('a design change for two contracts becomes one order for each of them when it is approved', async () => {
  await owner.phone.open('designChangesIndex')
  const list = await owner.page('designChangesIndex')
  await list.getByRole('button', { name: '新增' }).click()
  await owner.fromList('新增设计变更单')
  let form = await owner.page('addDesignChangesContact')
  await form.getByRole('button', { name: /对应合同/ }).click()
  const contracts = await owner.page('selectContractList')
  for (const name of [/施工总承包合同/, /消防工程分包合同/])
    await contracts.getByRole('checkbox', { name }).first().click()
  await owner.tapTitleButton('确定')
  form = await owner.page('addDesignChangesContact')
  await owner.type(form, '变更名称', NAME)
  await owner.pick(form, /变更类型/, '设计优化')
  await owner.pick(form, /变更原因/, '功能调整')
  await form.getByRole('button', { name: /涉及专业/ }).click()
  await (await owner.page('selectRelatedMajors')).getByText('电气', { exact: true }).click()
  await owner.tapTitleButton('确定')
  form = await owner.page('addDesignChangesContact')
  await owner.pick(form, /变更部位施工阶段/, '装饰装修')
  await owner.type(form, '预估金额', '8000')
  await owner.takeToday(form, '预计完工日期')
  for (const text of ['变更部位现场实施情况', '变更内容', '详细原因']) await owner.type(form, text, '按新图施工')
  await form.getByRole('button', { name: '添加明细行' }).click()
  await owner.pick(form, '请选择税率', '建筑服务')
  await form.getByLabel('分摊金额 1').fill('8000')
  await owner.pickPerson(form, 'addDesignChangesContact', '新增人员', '陈立群')
  const drawing = join(owner.phone.folder, '变更图.pdf')
  writeFileSync(drawing, makePdf(1))
  const chooser = owner.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(drawing)
  await form.getByText('变更图.pdf').first().waitFor()
  await owner.tapTitleButton('提交')
  await owner.page('designChangesIndex')
  const row = list.getByRole('listitem').filter({ hasText: NAME })
  await row.filter({ hasText: '项目现场确认中' }).waitFor()

  const shared = await supervisor.open('designChangesIndex')
  await supervisor.filterByToday(shared)
  await supervisor.rows(shared, NAME).click()
  await supervisor.decide(NOTICE, '审批通过')
  await supervisor.goBack('designChangesIndex')
  await supervisor.rows(shared, NAME).filter({ hasText: '甲方内部审批中' }).waitFor()
  expect(await shared.locator('.filter-bar .set').count()).toBe(1)
  const notice = await office.openWaiting(NAME, NOTICE)
  const words = notice.getByPlaceholder('指令内容')
  for (const [place, text] of ['重新敷设回路', '联动模块同步移位'].entries()) await words.nth(place).fill(text)
  await office.decide(NOTICE, '审批通过')

  await row.click()
  await owner.page(NOTICE)
  await owner.tapTitleButton('更多')
  await (await owner.phone.view('meunList')).getByText('查看指令单').click()
  const orders = await owner.page('synergyCommandList')
  await orders.getByRole('listitem').nth(1).waitFor()
  await expect.poll(() => orders.getByRole('listitem').count()).toBe(2)
  await orders.getByRole('listitem').filter({ hasText: '消防工程分包合同' }).click()
  await (await owner.page('synergyCommandDetail')).getByText('联动模块同步移位').waitFor()
})
