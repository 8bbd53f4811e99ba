import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => { server = await startSite() })
afterAll(() => server.close())

async function openTab(phone: TestPhone, number: string) {
  await phone.signIn(number, 'site2026')
  await phone.inFront('console')
  const frame = await phone.view('footerNav')
  const workbench = await phone.view('console')
  await workbench.getByRole('button', { name: '数据同步', exact: true }).waitFor()
  return { report: await phone.view('report'), show: (tab: string) => frame.getByRole('button', { name: tab }).click() }
}

const machines = async (report: Frame) =>
  (await report.getByRole('button', { name: /大型机械设备.*机械设备数/ }).innerText()).replace(/\s/g, '')

async function choose(phone: TestPhone, report: Frame, from: string, region: string) {
  await report.getByRole('button', { name: from }).click()
  const list = await phone.view('UILiber/list')
  await list.getByText(region, { exact: true }).click()
}

test('the report tab fills when the network comes, and shows the newest region alone', async () => {
  const phone = await TestPhone.start(server.url)
  const { report, show } = await openTab(phone, '13800000006')
  await phone.context.setOffline(true)
  await show('报表')
  await report.getByText('连接后自动加载').waitFor()
  await phone.context.setOffline(false)
  expect(await machines(report)).toContain('机械设备数20个')

  server.faults.add({ action: 'Engineering/MechanicalEquipment/GetEquipmentCount', times: 1, delay: 1500 })
  await choose(phone, report, '澜屿集团', '西南区域')
  await choose(phone, report, '西南区域', '华东区域')
  expect(await machines(report)).toContain('机械设备数12个')
  await phone.page.waitForTimeout(1600)
  expect(await machines(report)).toContain('机械设备数12个')

  await report.getByRole('button', { name: '检查问题' }).click()
  await phone.inFront('#/reportCheckProblemArea')
  await phone.page.goBack()
  await phone.inFront('report')
  await show('工作台')
  await show('报表')
  await report.getByRole('button', { name: '澜屿集团' }).waitFor()
  await report.getByRole('button', { name: '检查问题' }).click()
  await phone.inFront('#/reportCheckProblemGroup')
  await phone.close()
})
