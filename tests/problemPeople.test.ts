import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let phone: TestPhone

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
})
afterAll(async () => {
  await phone.close()
  await server.close()
})

/** Taps the button at the right end of the title bar. */
const confirm = (name: string) => phone.page.getByRole('button', { name }).last().click()

async function pageInFront(route: string): Promise<Frame> {
  await phone.inFront(`#/${route}`)
  return phone.view(`#/${route}`)
}

async function choosePerson(name: string) {
  await (await pageInFront('onlinePeopleSelect')).getByText(name, { exact: true }).click()
}

test('a problem is assigned to a company and its people, who are preselected for the next one', async () => {
  await phone.open('fieldInspection')
  const list = await phone.view('#/fieldInspection')
  await list.getByRole('tab', { name: '待指派' }).click()
  const ticks = list.getByRole('checkbox', { name: '选择' })
  await ticks.first().waitFor()
  const rows = () => list.getByRole('listitem').first().getAttribute('aria-setsize').then(Number)
  const waiting = await rows()
  await ticks.first().click()
  await list.getByRole('button', { name: '指派整改单位' }).click()

  const form = await pageInFront('assignProblem')
  const cell = (name: string) => form.getByRole('button', { name })
  await cell('责任单位').click()
  await (await pageInFront('companyPage')).getByText('砺石建设工程有限公司').click()
  // The choice of a company opens the list of its people.
  await choosePerson('高建军')
  await phone.inFront('#/assignProblem')
  await cell('提交').click()
  await phone.waitForToast('请选择复验人')
  await cell('复验人').click()
  await choosePerson('陈立群')
  await phone.inFront('#/assignProblem')

  server.faults.add({ action: 'CheckProblem/AssignCCheckProblem', times: 1, state: 8, msg: '王丽华已指派' })
  await cell('提交').click()
  await phone.waitForToast('王丽华已指派')
  await cell('整改人').filter({ hasText: '高建军' }).waitFor()
  await cell('提交').click()
  await phone.inFront('#/fieldInspection')
  await expect.poll(rows).toBe(waiting - 1)

  await ticks.first().click()
  await list.getByRole('button', { name: '指派整改单位' }).click()
  const next = await pageInFront('assignProblem')
  for (const name of ['砺石建设工程有限公司', '高建军', '陈立群']) await next.getByText(name).waitFor()
  await phone.goBack()
  await phone.inFront('#/fieldInspection')
  await phone.goBack()
})

test('a user creates a batch of inspections, renames it and closes it', async () => {
  await phone.inFront('console')
  await phone.open('batchList')
  const list = await phone.view('#/batchList')
  await confirm('新增检查批次')
  const form = await pageInFront('batchAdd')
  await form.getByPlaceholder('请输入检查名称').fill('雨季专项')
  await form.getByText('所属标段').click()
  await (await phone.view('list')).getByText('一标段').click()
  await form.getByText('检查人', { exact: true }).click()
  const people = await pageInFront('onlinePeopleSelect')
  for (const name of ['陈立群', '高建军']) await people.getByRole('checkbox', { name }).click()
  await confirm('提交')
  await phone.inFront('#/batchAdd')
  await confirm('提交')
  await phone.inFront('#/batchList')
  await list.getByText('雨季专项').waitFor()

  await list.getByText('查看详情').click()
  const detail = await pageInFront('batchDetail')
  await detail.getByText('陈立群,高建军 2人').waitFor()
  await detail.getByText('修改检查批次').click()
  await (await pageInFront('batchAdd')).getByPlaceholder('请输入检查名称').fill('雨季专项检查')
  await confirm('提交')
  await phone.inFront('#/batchDetail')
  await detail.getByText('雨季专项检查').waitFor()
  await detail.getByText('关闭检查批次').click()
  await (await phone.view('dialog')).getByText('继续', { exact: true }).click()
  await phone.inFront('#/batchList')
  await list.getByText('雨季专项检查').waitFor({ state: 'detached' })
})
