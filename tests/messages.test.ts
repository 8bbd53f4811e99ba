import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

const NUMBER = '13800000002'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

/**
 * Signs in on a phone that writes its icon's badge and its notifications into the page: the test browser has neither.
 */
async function signedIn() {
  const phone = await TestPhone.start(server.url)
  await phone.page.evaluate(() => {
    const { dataset } = document.documentElement
    navigator.setAppBadge = (count) => {
      dataset.badge = String(count)
      return Promise.resolve()
    }
    Object.defineProperty(Notification, 'permission', { value: 'granted' })
    ServiceWorkerRegistration.prototype.showNotification = (_title, options) => {
      dataset.notification = String(options?.data)
      return Promise.resolve()
    }
  })
  await phone.signIn(NUMBER, 'site2026')
  await phone.inFront('console')
  const badge = (count: number) => phone.page.locator(`[data-badge="${count}"]`).waitFor()
  await phone.page.waitForFunction(() => Number(document.documentElement.dataset.badge) > 0)
  return { phone, badge, unread: Number(await phone.page.locator('html').getAttribute('data-badge')) }
}

const notified = ({ page }: TestPhone) => page.locator('[data-notification]').getAttribute('data-notification')

/** Taps a notification of the system: only the service worker gets that tap. */
async function tapNotification({ context }: TestPhone, payload: string | null) {
  await context.serviceWorkers()[0]!.evaluate(async (data) => {
    const { clients } = self as unknown as { clients: { matchAll(options: object): Promise<{ frameType: string }[]> } }
    const hasPage = async () =>
      (await clients.matchAll({ includeUncontrolled: true })).some(({ frameType }) => frameType === 'top-level')
    // Waits until the service worker sees the page. Otherwise it would open a new one, which needs a real tap.
    while (!(await hasPage())) {
      await new Promise((resolve) => {
        setTimeout(resolve, 10)
      })
    }
    const notification = { data, close: () => undefined }
    dispatchEvent(Object.assign(new Event('notificationclick'), { notification, waitUntil: () => undefined }))
  }, payload)
}

const problem = { to: NUMBER, Code: 1, ID: 'problem', Title: '您有新的整改问题', MsgContent: '3#楼外墙渗水' }

test('a tapped message opens its page, whether the application is visible or hidden, and the badge counts down', async () => {
  const { phone, badge, unread } = await signedIn()
  const frame = await phone.view('footerNav')
  await frame.getByRole('button', { name: /\d+\+? 待办/ }).waitFor()

  const onBanner = phone.page.evaluate(
    () =>
      new Promise<boolean>((resolve) => {
        document.adoptedStyleSheets = []
        addEventListener('animationend', ({ target }) => {
          const banner = target as Element
          if (!banner.matches('.phone-banner')) return
          const { x, y } = banner.getBoundingClientRect()
          resolve(banner === document.elementFromPoint(x + 20, y + 20))
        })
      }),
  )
  server.push(problem)
  await badge(unread + 1)
  // A notification that still slides in takes no taps: they were meant for the page below.
  expect(await onBanner).toBe(false)
  await phone.page.getByRole('button', { name: '您有新的整改问题' }).click()
  await phone.inFront('#/checkProblemDetail?id=problem')
  await badge(unread)

  await phone.page.evaluate(() => Object.defineProperty(document, 'visibilityState', { value: 'hidden' }))
  server.push({ ...problem, Code: 52, ID: 'other' })
  await badge(unread + 1)
  await tapNotification(phone, await notified(phone))
  await phone.inFront('#/checkProblemDetail?id=other')
  await badge(unread)
  await phone.close()
})

test('a notification that is tapped while the application starts opens its page', async () => {
  const { phone, badge, unread } = await signedIn()
  await phone.page.evaluate(() => Object.defineProperty(document, 'visibilityState', { value: 'hidden' }))
  server.push({ ...problem, ID: 'early' })
  await badge(unread + 1)
  const payload = await notified(phone)
  await phone.page.reload({ waitUntil: 'commit' })
  await tapNotification(phone, payload)
  await phone.inFront('#/checkProblemDetail?id=early')
  await phone.close()
})

test('a message that is read without a network leaves the badge at once, and is marked as read on the server later', async () => {
  const { phone, badge, unread } = await signedIn()
  server.push(problem)
  await badge(unread + 1)
  await phone.open('console/messageList')
  const list = await phone.view('#/console/messageList')
  await phone.context.setOffline(true)
  await list.getByText(problem.MsgContent).click()
  await phone.inFront('#/checkProblemDetail')
  await badge(unread)
  await phone.page.goBack()
  // The message is the first row. A long list draws only the rows near the visible ones.
  const row = list.locator('.news').filter({ hasText: problem.MsgContent }).first()
  await row.waitFor()
  await row.getByRole('img', { name: '未读' }).waitFor({ state: 'detached' })

  await phone.context.setOffline(false)
  await phone.goBack()
  await (await phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
  const second = await signedIn()
  await second.badge(unread)
  await Promise.all([phone.close(), second.phone.close()])
})

test('an announcement keeps its colours and links, but none of its scripts run', async () => {
  const { phone } = await signedIn()
  const Content = `<p style="color: #ff0000">停水通知</p><img src="/none.png" onerror="top.attacked = 1">
    <svg onload="top.attacked = 1"></svg><script>top.attacked = 1</script><form><input></form>
    <a href="javascript:top.attacked = 1">详情</a><a href="${SITE_ADDRESS}/logo/icon-192.png">附图</a>`
  const PostContent = { AnnouncementModel: { AnnouncementName: '停水', CreateTime: '2026-05-01 08:00:00', Content } }
  await phone.context.route('**/Announcement/GetSingle', (route) => route.fulfill({ json: { State: 1, PostContent } }))
  await phone.open('console/noticeDetail?AnnouncementID=1&AnnouncementName=停水')

  const detail = await phone.view('#/console/noticeDetail')
  expect(await detail.getByText('停水通知').evaluate((text) => getComputedStyle(text).color)).toBe('rgb(255, 0, 0)')
  expect(await detail.locator('article :is(form, input, script, svg)').count()).toBe(0)
  await detail.getByText('详情').click()
  const outside = phone.context.waitForEvent('page')
  await detail.getByText('附图').click()
  await (await outside).waitForURL('**/icon-192.png')
  expect(await phone.page.evaluate(() => 'attacked' in window)).toBe(false)
  await phone.close()
})
