/*
 * Checks what the workbench shows: the chosen project, a notice, the entries for the user's rights
 * and the numbers of local records. Each test signs in its own phone with a different account on a
 * shared server. The first test goes through a restart without a network, the second writes
 * records into the local tables and looks at the numbers after returning to the page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import type { PhoneWindow } from './support/phoneWindow'
import { PhoneUser } from './support/person'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

test('a project that is chosen on the workbench stays chosen after a restart without a network', async () => {
  const phone = await TestPhone.signedIn(server, '13800000005')
  const workbench = await phone.view('console')
  const chooser = await new PhoneUser(phone).openProjects('滨江澜庭')
  await chooser.getByPlaceholder('输入项目名可快速搜索').fill('云栖')
  await chooser.getByRole('button', { name: '华东区域' }).click()
  await phone.inFront('selectProject')
  await chooser.getByRole('button', { name: '云栖华府' }).click()
  await phone.inFront('console')
  await workbench.getByRole('button', { name: '云栖华府' }).waitFor()

  await workbench.getByText('地下室防水专项验收安排').waitFor()
  await workbench.getByRole('button', { name: '不再显示' }).click()
  await workbench.getByText('地下室防水专项验收安排').waitFor({ state: 'detached' })

  await phone.tap(workbench.getByRole('button', { name: '日常检查', exact: true }))
  await phone.inFront('#/fieldInspection')
  // A loading layer must close together with the page that it covers.
  await phone.page.evaluate(() => {
    const { stack } = (window as PhoneWindow).phone
    const page = stack.front()!
    // The layer is opened by the page that is closed right after it. If it stayed, the workbench
    // wouldn't come to the front below.
    page.frame.contentWindow!.NativeUI.showWaiting()
    page.close()
  })
  await phone.inFront('console')

  // Has to come before the network goes: a reload without it can only use what is already cached.
  await phone.waitUntilCached()
  await phone.context.setOffline(true)
  await phone.page.reload()
  await phone.inFront('console')
  // The reload has replaced all frames, so `workbench` can't be used any more.
  const later = await phone.view('console')
  await phone.waitForToast('当前无可用网络')
  await later.getByText('当前无网络').waitFor()
  await later.getByRole('button', { name: '云栖华府' }).waitFor()
  await later.getByRole('button', { name: '日常检查', exact: true }).click()
  await phone.inFront('#/fieldInspection')
  await phone.close()
})

test("the workbench shows only entries that the user's rights allow, and the numbers of drafts and unsent records", async () => {
  const phone = await TestPhone.signedIn(server, '13800000004')
  const workbench = await phone.view('console')
  // `allInnerTexts` doesn't wait for anything, so the entries must be there before they are read.
  await workbench.getByRole('heading', { name: '质量安全' }).waitFor()
  const entries = await workbench.getByRole('button').allInnerTexts()
  expect(entries).toEqual(expect.arrayContaining(['日常检查', '实测实量']))
  expect(entries).not.toContain('材料验收')

  // Covers the workbench with another page, so that going back makes it count the records again.
  await phone.open('setting')
  await workbench.evaluate(async () => {
    const { DBUtils } = window as unknown as {
      DBUtils: { saveRecords(table: string, key: string, rows: object[]): Promise<void> }
    }
    // Drafts: this record without a status and the acceptance with status 0, which makes 2. The
    // acceptance with status 200 is the 1 unsent record.
    await DBUtils.saveRecords('t_local_check', 'saveLocalTime', [{ saveLocalTime: 1 }])
    await DBUtils.saveRecords('t_local_acceptance', 'saveLocalTime', [
      { saveLocalTime: 1, IsPass: null, missionStatus: 0 },
      { saveLocalTime: 2, IsPass: true, missionStatus: 200 },
    ])
  })
  await phone.page.goBack()
  await workbench.getByRole('button', { name: '草稿 2' }).waitFor()
  await workbench.getByText('1 条未上传').waitFor()
  await phone.close()
})
