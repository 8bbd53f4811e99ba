import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork, countUploadedFiles } from './support/brokenLine'
import { DeliveryUser } from './support/deliveries'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let contractor: DeliveryUser

beforeAll(async () => {
  server = await startSite()
  const phone = await TestPhone.signedIn(server, '13800000003')
  contractor = new DeliveryUser(
    phone,
    await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 }),
  )
})

afterAll(async () => {
  await contractor.phone.close()
  await server.close()
})

it('a correction of a delivery whose response was lost can be changed and sent again: the last version is stored', async () => {
  const record = await contractor.openRecord('3#楼标准层')
  await record.getByRole('tab', { name: '进场申请' }).click()
  await record.getByRole('button', { name: '修改进场申请' }).click()
  const form = await contractor.page('materialAcceptanceEdit')
  await form.getByLabel('使用部位').fill('3#楼加强层')
  await form
    .getByRole('group', { name: '螺纹钢' })
    .filter({ hasText: '9 m' })
    .getByRole('button', { name: '删除' })
    .click()
  await contractor.answerDialog('确定')
  await contractor.page('materialAcceptanceEdit')
  await form.getByRole('button', { name: '+ 新增材料明细' }).click()
  let line = await contractor.page('addMaterialAcceptanceItem')
  await line.getByLabel('材料名称').fill('槽钢')
  await line.getByLabel('品牌').fill('北岭')
  await line.getByRole('button', { name: '保存' }).click()
  await contractor.page('materialAcceptanceEdit')

  const mend = breakNetwork(server, { action: 'MaterialAcceptance/Update', after: true })
  await form.getByRole('button', { name: '保存进场申请' }).click()
  await contractor.phone.waitForToast('提交失败')
  mend()
  await contractor.page('materialAcceptanceEdit')
  await form.getByRole('group', { name: '槽钢' }).getByRole('button', { name: '编辑' }).click()
  line = await contractor.page('addMaterialAcceptanceItem')
  await line.getByLabel('计划进场数').fill('7.25')
  await line.getByRole('button', { name: '保存' }).click()
  await contractor.page('materialAcceptanceEdit')
  await form.getByRole('button', { name: '保存进场申请' }).click()

  await contractor.page('materialAcceptanceDetail')
  await record.getByText('计划进场数：7.25').first().waitFor()
  const lines = (await record.getByText(/^计划进场数：/).allInnerTexts()).map((text) => text.trim())
  expect(new Set(lines)).toEqual(new Set(['计划进场数：48 t', '计划进场数：7.25']))
  await contractor.goBack('materialAcceptanceList')
  await contractor.rows(await contractor.page('materialAcceptanceList'), '3#楼加强层').waitFor()
  await contractor.goBack('console')
})

it('a draft of a material sample gets new photos over a broken network and a recently used class, and is approved', async () => {
  const register = await contractor.open('materialAcceptanceSampleList')
  await contractor.rows(register, '草稿').first().waitFor()
  const drafts = await contractor.rows(register, '草稿').count()
  await contractor.rows(register, '草稿').first().click()
  const sample = await contractor.page('materialAcceptanceSampleDetail')
  await sample.getByRole('button', { name: '修改材料封样' }).click()
  const form = await contractor.page('materialAcceptanceSampleEdit')
  await form.getByRole('button', { name: '删除第1张' }).waitFor()
  const photos = await form.getByRole('button', { name: /^第\d+张$/ }).count()
  await form.getByRole('button', { name: '删除第1张' }).click()
  for (let count = 0; count < 2; count++)
    await contractor.addPhoto(form.locator('.pic-add'), 'materialAcceptanceSampleEdit')
  for (const path of [
    ['园林景观', '铺装', '透水砖'],
    ['最近使用', '透水砖'],
  ]) {
    await form.getByRole('button', { name: '材料类型' }).click()
    const classes = await contractor.page('materialClassification')
    for (const name of path) await classes.getByRole('button', { name, exact: true }).click()
    await contractor.page('materialAcceptanceSampleEdit')
  }
  const files = countUploadedFiles(contractor.phone)
  const mend = breakNetwork(server, { action: 'ObjectStorage/POST', at: 2 })
  await form.getByRole('button', { name: '保存' }).click()
  await contractor.phone.waitForToast('当前网络状态较差，上传失败，请稍后再提交')
  mend()
  await contractor.page('materialAcceptanceSampleEdit')
  await form.getByRole('button', { name: '保存' }).click()

  await contractor.page('materialAcceptanceSampleDetail')
  expect(files()).toBe(2)
  await sample.getByText('已审批').waitFor()
  await sample.getByText('透水砖').waitFor()
  await expect.poll(() => sample.getByRole('button', { name: /^第\d+张$/ }).count()).toBe(photos + 1)
  expect(await sample.getByRole('button', { name: '修改材料封样' }).count()).toBe(0)
  await contractor.goBack('materialAcceptanceSampleList')
  await expect.poll(() => contractor.rows(register, '草稿').count()).toBe(drafts - 1)
})
