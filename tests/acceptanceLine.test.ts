import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { AcceptanceUser } from './support/acceptances'
import { breakNetwork } from './support/brokenLine'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const ITEM = ['土建', '防水', '卫生间防水第一遍'] as const

let server: SampleServer
let contractor: AcceptanceUser
let supervisor: AcceptanceUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000003', '13800000002'].map((number) => TestPhone.signedIn(server, number)))
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 800, height: 600 })
  ;[contractor, supervisor] = phones.map((phone) => new AcceptanceUser(phone, photo)) as [
    AcceptanceUser,
    AcceptanceUser,
  ]
})

afterAll(async () => {
  await Promise.all([contractor, supervisor].map(({ phone }) => phone.close()))
  await server.close()
})

/** Sends a form whose response gets lost, changes something in it, and sends it again over a working network. */
async function pressTwice(who: AcceptanceUser, action: string, endpoint: string, change: () => Promise<unknown>) {
  const mend = breakNetwork(server, { action: `ProcessAcceptance/${endpoint}`, after: true })
  await who.press(action)
  await who.phone.waitForToast('网络错误')
  mend()
  await change()
  await who.press(action)
}

it('an acceptance step whose response was lost is sent again: it is recorded once, with its last content', async () => {
  const places = await contractor.choosePlaces(...ITEM)
  await places.getByText('1#楼-2', { exact: true }).click()
  // Rooms that have a state show it beside their number. A number alone is a free room.
  const free = places.getByRole('button', { name: /^\d{3,4}$/ }).first()
  const place = `1#楼-2-${(await free.innerText()).trim()}`
  await free.click()
  await places.getByRole('button', { name: '确认验收部位' }).click()
  const point = await contractor.takePhoto(0)
  await contractor.chooseFor('验收人', '陈立群')

  const mend = breakNetwork(server, { action: 'ObjectStorage/POST', at: 2 })
  await contractor.press('申请验收')
  await contractor.phone.waitForToast('照片上传失败')
  mend()
  await pressTwice(contractor, '申请验收', 'Create', async () => {
    const note = point.getByPlaceholder('补充说明')
    await note.fill('管根已密封')
    // Ends the typing first: the next tap would only do that.
    await note.blur()
    await contractor.phone.page.waitForTimeout(600)
  })
  await contractor.phone.inFront('#/selectParts')

  const form = await supervisor.openTodo(ITEM[2])
  await form.getByText(place, { exact: true }).waitFor()
  await form.getByText('管根已密封').waitFor()
  await supervisor.takePhoto(0)
  await pressTwice(supervisor, '验收不通过', 'ProcessAccepting', () => supervisor.takePhoto(1))
  await supervisor.phone.inFront('needHandle')

  await contractor.phone.open('acceptanceIndex')
  const row = (await contractor.page('acceptanceIndex')).getByRole('listitem').filter({ hasText: place })
  await row.filter({ hasText: '验收不通过' }).click()
  const again = await contractor.page('acceptance')
  await expect.poll(() => row.count()).toBe(1)
  const results = again.locator('.entry').filter({ hasText: '陈立群' })
  await results.nth(1).waitFor()
  await expect.poll(() => results.count()).toBe(2)
  await expect.poll(() => again.locator('.entry').count()).toBe(3)
})
