import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import type { Shell } from '../shell/types'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

type Connecting = Window & { phone: { connect(page: Window): Shell } }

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

test('a user who signs in sees the tabs that his rights allow, and stays signed in without a network', async () => {
  const phone = await TestPhone.start(server.url)
  await phone.signIn('13800000001', 'wrong2026')
  const login = await phone.view('#/login')
  await phone.waitForToast('密码错误')
  await expect.poll(() => login.getByPlaceholder('请输入账号').inputValue()).toBe('13800000001')

  await login.getByPlaceholder('请输入账号').fill('13800000004')
  await login.getByPlaceholder('请输入密码').fill('site2026')
  await login.getByPlaceholder('请输入密码').press('Enter')
  await phone.inFront('console')
  const frame = await phone.view('footerNav')
  const tabs = await frame.getByRole('button').allInnerTexts()
  expect(tabs.map((text) => text.split('\n').at(-1))).toEqual(['工作台', '待办', '我'])

  await phone.waitUntilCached()
  await phone.context.setOffline(true)
  await phone.page.reload()
  await phone.inFront('console')
  await frame
    .getByRole('button', { name: '我' })
    .click()
    .catch(() => undefined)
  await phone.close()
})

test('a page that others have covered keeps its input, focus and scroll position, and each way back closes one page', async () => {
  await phone.open('forget')
  const forget = await phone.view('#/forget')
  await forget.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<input id="typed"><div style="flex:none;height:3000px"></div>')
  })
  await forget.locator('#typed').fill('half a sentence')
  const button = forget.getByRole('button', { name: '提交' })
  // Moves the focus away from the field: the browser would scroll to it at some later moment.
  await button.evaluate((element) => element.focus({ preventScroll: true }))
  await forget.evaluate(() => scrollTo(0, 700))

  const ways = [
    () => phone.page.goBack(),
    () => phone.page.getByRole('button', { name: '返回' }).last().click(),
    () => phone.swipeBack(),
  ]
  for (const [index, goBack] of ways.entries()) {
    await phone.open(`aboutMe?n=${index}`)
    await goBack()
    await phone.inFront('#/forget')
  }
  await expect.poll(() => forget.locator('#typed').inputValue()).toBe('half a sentence')
  expect(await forget.evaluate(() => scrollY)).toBe(700)
  expect(await button.evaluate((element) => element === document.activeElement)).toBe(true)
  await phone.page.goBack()
  await phone.inFront('console')
})

test('the second of two quick taps does not reach the page or dialog that the first has opened', async () => {
  const tapTwice = async (x: number, y: number) => {
    await phone.tapTwice(x, y)
    await phone.page.waitForTimeout(600)
  }
  await phone.open('aboutMe')
  await phone.open('setting')
  const signOut = (await phone.view('#/setting')).getByText('退出登录')
  const { x, y } = (await signOut.boundingBox())!
  await tapTwice(x + 5, y + 5)
  await phone.inFront('dialog')
  await phone.page.goBack()
  await phone.inFront('#/setting')
  await tapTwice(20, 25)
  await phone.inFront('#/aboutMe')
  await phone.page.goBack()
  await phone.inFront('console')
})

test('the back key on a root page leaves the application only when pressed twice, and a button opens it again', async () => {
  const entries = await phone.page.evaluate(() => history.length)
  await phone.page.reload()
  await phone.inFront('console')
  // The browser's back button reaches the application only after a first touch.
  await (await phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
  expect(await phone.page.evaluate(() => history.length)).toBe(entries)
  await phone.page.goBack()
  const asks = () => phone.waitForToast('再点击一次退出应用').then(() => true)
  await asks()
  await phone.inFront('console')
  const leaves = phone.page
    .getByText('应用已退出')
    .waitFor()
    .then(() => false)
  // On a busy machine the second press may come more than a second later. The phone then asks again.
  do {
    await phone.page.waitForFunction(() => (history.state as { phone: string }).phone === 'open')
    await phone.page.goBack()
  } while (await Promise.race([leaves, asks()]))
  await phone.page.getByRole('button', { name: '重新打开' }).click()
  await phone.inFront('console')
})

test('a second browser tab takes the application over only on request, and the first tab can take it back', async () => {
  const second = await phone.context.newPage()
  await second.goto(SITE_ADDRESS)
  const leavesMessages = phone.page.waitForEvent('requestfailed', (request) => request.url().includes('Push/Listen'))
  await second.getByRole('button', { name: '在这里使用' }).click()
  await leavesMessages
  await second.frameLocator('[data-id="footerNav"] > iframe').getByText('工作台').waitFor()
  await phone.page.getByText('应用已转到另一个标签页').waitFor()
  await second.close()
  await phone.page.getByRole('button', { name: '回到这里使用' }).click()
  await phone.inFront('console')
})

test('a browser tab that was frozen during a synchronisation gives way to a second one, and stores and sends nothing more when it wakes', async () => {
  const { context, page } = phone
  const session = await context.newCDPSession(page)
  await session.send('Debugger.enable')
  const frozen = new Promise((resolve) => session.once('Debugger.paused', resolve))
  const workbench = await phone.view('console')
  // The browser of the tests freezes no tab: the debugger stops this one instead.
  await workbench.evaluate(async () => {
    const { phone: host } = parent as unknown as Connecting
    const { runExclusively, database } = host.connect(window)
    void runExclusively('synchronisation', () => new Promise(() => undefined))
    await window.DBUtils.saveRecords('t_early', 'id', { id: 1 })
    const transaction = database.transaction()
    void transaction.run([{ sql: 'SELECT 1' }]).then(() => {
      parent.document.dispatchEvent(new Event('freeze'))
      debugger
      document.dispatchEvent(new Event('resume'))
      void window.http.post('/MORV.Late')
      void database.run([{ sql: 'CREATE TABLE t_late (id)' }, { sql: 'INSERT INTO t_late VALUES (1)' }])
    })
  })
  await frozen

  const second = await context.newPage()
  await second.goto(SITE_ADDRESS)
  await second.getByRole('button', { name: '在这里使用' }).click()
  const secondWorkbench = second.frameLocator('[data-id="console"] > iframe')
  await secondWorkbench.getByText('数据同步', { exact: true }).waitFor()
  // A hidden tab closes the files, so that the first one could open them when it wakes.
  await second.evaluate(async () => {
    Object.defineProperty(document, 'hidden', { value: true })
    document.dispatchEvent(new Event('visibilitychange'))
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('.database')
    const file = await folder.getFileHandle('sample')
    const isOpen = () =>
      file.createWritable().then(
        (writable) => writable.abort().then(() => false),
        () => true,
      )
    while (await isOpen()) await new Promise((resolve) => setTimeout(resolve, 100))
  })
  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  await session.send('Debugger.resume')
  await session.detach()
  await page.getByText('应用已转到另一个标签页').waitFor()
  const stored = await secondWorkbench
    .locator('body')
    .evaluate(() => Promise.all(['t_early', 't_late'].map((table) => window.DBUtils.sql.select(table))))
  expect(stored).toEqual([[{ id: 1 }], []])
  expect(requests.filter((address) => address.includes('Late'))).toEqual([])

  await page.getByRole('button', { name: '回到这里使用' }).click()
  await phone.inFront('console')
  await second.close()
})

test('a browser tab that hangs while it starts gives way to a second one', async () => {
  const { context, page } = await TestPhone.start(server.url)
  await page.addInitScript(() => {
    window.fetch = () => new Promise(() => undefined)
  })
  await page.reload()
  await page.waitForTimeout(1500)
  const second = await context.newPage()
  await second.goto(SITE_ADDRESS)
  await second.getByRole('button', { name: '在这里使用' }).click()
  await second.frameLocator('[data-id="login"] > iframe').getByPlaceholder('请输入账号').waitFor()
  await page.getByText('应用已在另一个标签页中打开').waitFor()
  await context.close()
})

test('the application starts after its first start was interrupted while it created the database files', async () => {
  // A picture's page can reach the phone's storage, but doesn't start the application.
  const interrupted = await TestPhone.start(`${server.url}/logo/icon-192.png`)
  await interrupted.page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('.database', { create: true })
    const files = await folder.getDirectoryHandle('.opaque', { create: true })
    await files.getFileHandle('first', { create: true })
  })
  await interrupted.page.goto(SITE_ADDRESS)
  await interrupted.inFront('#/login')
  await interrupted.close()
})

test('a page that reloads during a transaction does not block the database for other pages', async () => {
  const select = [{ sql: 'SELECT 1' }]
  const other = await phone.view('personalCenter')
  const holding = other.evaluate(async (statements) => {
    const transaction = (parent as unknown as Connecting).phone.connect(window).database.transaction()
    const end = Date.now() + 2000
    while (Date.now() < end) await transaction.run(statements)
  }, select)
  await phone.page.waitForTimeout(300)
  const console = await phone.view('console')
  await console.evaluate((statements) => {
    const { views, database } = (parent as unknown as Connecting).phone.connect(window)
    void database.transaction().run(statements)
    const own = views.current()
    own.load(own.address)
  }, select)
  await holding
  await other.evaluate(() => window.DBUtils.sql.select('t_debug_log'))
})

test('an expired login that the server refuses to renew leads to the login page, and a server error does not', async () => {
  const check = async () => {
    const page = await phone.view('console')
    return page.evaluate(async () => {
      const { http, REQUEST_URL } = window
      const request = http.post(REQUEST_URL.AccountCheckLogin, REQUEST_URL.getRequestObject())
      return request.then(
        () => 'answered',
        () => 'failed',
      )
    })
  }
  server.expireTokens()
  server.faults.add({ action: 'Account/VENAPPENSLogin', status: 502 })
  expect(await check()).toBe('failed')
  await phone.inFront('console')
  server.faults.clear()
  expect(await check()).toBe('answered')

  server.expireTokens()
  server.faults.add({ action: 'Account/VENAPPENSLogin', state: 2, msg: '登录已在别处结束' })
  // The login page must open even if one page never confirms that its work is stored, and the refused page is closed.
  await (
    await phone.view('personalCenter')
  ).evaluate(() => {
    window.setTimeout = (() => 0) as never
  })
  await phone.open('console/integralReport')
  await phone.waitForToast('登录失效')
  await phone.page.goBack()
  await phone.inFront('#/login')
})
