import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => { server = await startSite() })
afterAll(() => server.close())

test('a firm goes from the points of all regions to its own, and on to the portal of a project', async () => {
  const phone = await TestPhone.signedIn(server, '13800000003')
  const { OrgModel: { TopOrgID, name } } = await (await phone.view('console')).evaluate(() =>
    (window as unknown as { NativeUtil: { storage(key: string): { OrgModel: Record<string, string> } } }).NativeUtil.storage('UserInfo'))
  expect(name).toBe('砺石建设工程有限公司')
  await phone.open(`measureGroup?orgId=${TopOrgID}`)
  const group = await phone.view('#/measureGroup')
  const east = group.getByRole('button', { name: /华东区域/ })
  const pointsIn = async (row: typeof east) => Number((await row.locator('b').first().innerText()))
  await east.waitFor()

  async function choose(period: string) {
    await group.getByRole('button', { name: /^时间段/ }).click()
    await (await phone.view('UILiber/list')).getByText(period, { exact: true }).click()
  }
  // The figures of the period chosen last stand, whichever answer comes last.
  server.faults.add({ action: 'Statistics/GetMeasureGroupCount', times: 1, delay: 1500 })
  const lastWeek = await pointsIn(east)
  await choose('上年')
  await group.getByRole('button', { name: '时间段：上年' }).waitFor()
  await choose('全部')
  await group.locator('[aria-busy=false]').first().waitFor()
  const all = await pointsIn(east)
  expect(all).toBeGreaterThan(lastWeek)

  await east.click()
  await phone.inFront('#/measureRegion')
  const region = await phone.view('#/measureRegion')
  await region.getByRole('button', { name: '时间段：全部' }).waitFor()
  const parent = region.getByRole('button', { name: /云栖华府/, expanded: true })
  expect(await pointsIn(parent)).toBeLessThan(all)
  const project = region.getByRole('button', { name: /云栖华府/ }).last()
  await parent.click()
  await project.waitFor({ state: 'visible' })
  expect(await region.getByRole('button', { name: /云栖华府/ }).count()).toBe(1)
  await region.getByRole('button', { name: /云栖华府/ }).click()
  await parent.waitFor()
  await project.click()
  await phone.inFront('#/constructionProjectPortal')
  const portal = await phone.view('#/constructionProjectPortal')
  await portal.getByRole('tab', { name: '实测实量', selected: true }).waitFor()
  await phone.close()
})
