/*
 * Follows the report tab through a lost network, a late response and the levels of the problem
 * report. Both tests use the same phone and the same report frame, so their order matters. The
 * first one ends with the report tab in front and the whole group chosen, and the second one
 * starts from there.
 */
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let phone: TestPhone
let report: Frame

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000006')
  report = await phone.view('report')
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

const show = async (tab: string) => (await phone.view('footerNav')).getByRole('button', { name: tab }).click()

/**
 * Removes all white space, because the label, the number and its unit may stand on separate lines.
 * The result can then be compared with text such as 机械设备数15个.
 */
const machines = async () =>
  (await report.getByRole('button', { name: /大型机械设备.*机械设备数/ }).innerText()).replace(/\s/g, '')

/**
 * `from` is the region chosen at present, since the button carries its name. A second call must
 * therefore start from the region that the first one chose.
 */
async function choose(from: string, region: string) {
  await report.getByRole('button', { name: from }).click()
  const list = await phone.view('UILiber/list')
  await list.getByText(region, { exact: true }).click()
}

test('the report tab loads when the network returns, and a late response does not replace the region chosen last', async () => {
  await phone.context.setOffline(true)
  await show('报表')
  await report.getByText('连接后自动加载').waitFor()
  await phone.context.setOffline(false)
  await expect.poll(machines).toContain('机械设备数15个')

  // With `times: 1` only the request for the first region is held back, so the response for the
  // second region overtakes it.
  server.faults.add({ action: 'Engineering/MechanicalEquipment/GetEquipmentCount', times: 1, delay: 1500 })
  await choose('澜屿集团', '西南区域')
  await choose('西南区域', '华东区域')
  await expect.poll(machines).toContain('机械设备数9个')
  // Waits longer than the delay of 1500 ms. The poll above passes before the late response is
  // there, so only the check after this wait can show that the figure stayed at 9.
  await phone.page.waitForTimeout(1600)
  expect(await machines()).toContain('机械设备数9个')

  // While a region is chosen, the tile skips the group's table and opens the one of the region.
  await report.getByRole('button', { name: '检查问题' }).click()
  await phone.inFront('#/reportCheckProblemArea')
  await phone.goBack()
  await phone.inFront('report')
  // Leaving the tab and coming back resets the choice to the whole group, so the same tile now
  // opens the group's table.
  await show('工作台')
  await show('报表')
  await report.getByRole('button', { name: '澜屿集团' }).waitFor()
  await report.getByRole('button', { name: '检查问题' }).click()
  await phone.inFront('#/reportCheckProblemGroup')
  await phone.goBack()
  await phone.inFront('report')
})

test('a problem report leads from the group to the problems of one person, and one button closes all its levels', async () => {
  await report.getByRole('button', { name: '检查问题' }).click()
  // Waits until the page is in front before it hands out its frame, so that no click goes to a
  // page still covered by another.
  const next = async (route: string) => {
    await phone.inFront(`#/${route}`)
    return phone.view(`#/${route}`)
  }
  const group = await next('reportCheckProblemGroup')
  // A swipe in the middle of the page must not go back.
  await phone.swipe({ x: 150, y: 600 }, 180)
  await group.getByRole('button', { name: '月', exact: true }).click()
  await group.getByRole('button', { name: '华东区域' }).click()
  await (await next('reportCheckProblemArea')).getByRole('button', { name: '湖畔中心' }).click()
  // The month was chosen on the group's page and must still be chosen two levels further down.
  const project = await next('reportCheckProblemProject')
  await expect
    .poll(() => project.getByRole('button', { name: '月', exact: true }).getAttribute('aria-pressed'))
    .toBe('true')
  // Early in a month its table may still be empty.
  await project.getByRole('button', { name: '周', exact: true }).click()
  await project.getByRole('tab', { name: '人员统计' }).click()
  await project.locator('tbody').getByRole('button').first().click()
  const problems = await next('fieldInspection')
  await problems.getByRole('listitem').first().waitFor()
  await problems.getByRole('button', { name: '更多', exact: true }).click()
  // The first press of back only closes the filter.
  await phone.goBack()
  await phone.inFront('#/fieldInspection')
  await phone.goBack()
  await phone.inFront('#/reportCheckProblemProject')
  // The button is looked up in the outer page, not in the frame of a report.
  await phone.page.getByRole('button', { name: '关闭报表' }).last().click()
  await phone.inFront('report')
  await expect
    .poll(() => phone.page.frames().filter((frame) => frame.url().includes('reportCheckProblem')).length)
    .toBe(0)
})
