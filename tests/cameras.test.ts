import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

test('a camera that is opened from the list plays, turns, and plays on after a lost network', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  await phone.open('videoMonitorYSY')
  const list = await phone.view('#/videoMonitorYSY')
  // One of the first four cameras has no power, the others show a picture.
  await list.getByText('设备连接异常').waitFor()
  await expect.poll(() => list.locator('img').count()).toBeGreaterThan(2)
  await list.getByRole('button', { name: '位置' }).first().click()
  const plan = list.getByRole('dialog', { name: '摄像头位置' })
  await plan.locator('.marks').click()
  await plan.waitFor({ state: 'detached' })
  await list.getByRole('button', { name: '材料堆场' }).click()

  await phone.inFront('#/videoMonitorYSYDetail')
  const live = await phone.view('#/videoMonitorYSYDetail')
  const trouble = live.locator('figure [role=status]')
  const played = () => live.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await live.getByText('滨江澜庭 - 砺石建设 - 材料堆场').waitFor()
  await expect.poll(played).toBeGreaterThan(0.5)

  const turned = phone.page.waitForResponse(/\/film\/hd\/\d+\/110\.m4s$/)
  // Waits for the message before the tap: it shows for only two seconds.
  const isTurning = live.getByText('摄像头正在转动…').waitFor()
  await live.getByRole('button', { name: '向左' }).click()
  await isTurning
  await turned

  const back = phone.page.getByRole('button', { name: '返回' })
  const bars = await back.count()
  await live.getByRole('button', { name: '位置' }).click()
  await live.getByRole('dialog', { name: '摄像头位置' }).waitFor()
  await expect.poll(() => back.count()).toBe(bars - 1)
  await live.locator('.marks').click()
  await expect.poll(() => back.count()).toBe(bars)

  await phone.context.setOffline(true)
  await live.getByText('没有网络，恢复后会自动继续播放').waitFor()
  expect(await live.locator('figcaption').count()).toBe(0)
  await phone.context.setOffline(false)
  await trouble.waitFor({ state: 'detached' })
  await live.locator('figcaption').waitFor()
  await phone.close()
})
