import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { addHostileTextsToResponses, HOSTILE_MARKUP } from './support/hostileTexts'
import type { PhoneWindow } from './support/phoneWindow'
import { closePages, subpageRoutes } from './support/routes'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

/** Opens a page and waits until it is visible, or has closed itself because it lacks the record that it should show. */
async function open({ page }: TestPhone, route: string) {
  const opened = await page.evaluate((target) => {
    const { NativeUtil } = (window as PhoneWindow).phone.stack.front()!.frame.contentWindow!
    const view = NativeUtil.getPreload()
    NativeUtil.showPreload(view, target, true)
    return view.id
  }, route)
  await page.waitForFunction(
    (id) => (window as PhoneWindow).phone.stack.views.find((view) => view.id === id)?.visible !== false,
    opened,
  )
}

const openFirstRecord = (phone: TestPhone, route: string) =>
  phone.page.evaluate((target) => {
    const { frame, address } = (window as PhoneWindow).phone.stack.front()!
    const row = address.includes(`#/${target}`) && frame.contentDocument?.querySelector<HTMLElement>('.row-button')
    if (row) row.click()
    return Boolean(row)
  }, route)

/**
 * Returns a function that waits until the phone sends no more requests and is idle. It gives up after 30 rounds,
 * because some pages never stop sending.
 */
function quietness({ context, page }: TestPhone) {
  let changes = 0
  const pending = new Set<unknown>()
  const ended = (request: unknown) => {
    changes++
    pending.delete(request)
  }
  context.on('request', (request) => {
    changes++
    pending.add(request)
  })
  context.on('requestfinished', ended)
  context.on('requestfailed', ended)
  return async () => {
    for (let round = 0, seen = -1; round < 30 && (pending.size || changes !== seen); round++) {
      seen = changes
      // Waits within the page: on a busy machine a fixed time would end before the page has sent its requests.
      await page.evaluate(async () => {
        await new Promise((resolve) => setTimeout(resolve, 80))
        await new Promise((resolve) => requestIdleCallback(resolve))
      })
    }
  }
}

/** Unhandled errors from the phone's log. Refusals by the server, which have no stack, don't count. */
const errors = async (phone: TestPhone) =>
  (await phone.view('console')).evaluate(async () => {
    const rows = await window.DBUtils.sql.select<{ errmsg: string; trigger: string; error: unknown }>('t_debug_log')
    return rows
      .filter(({ error }) => JSON.stringify(error).includes('"stack"'))
      .map(({ errmsg, trigger }) => `${trigger}: ${errmsg}`)
  })

const NUMBERS = ['13800000001', '13800000002', '13800000003', '13800000006']

test.concurrent.each(NUMBERS)(
  'every page and its first record open without an error, and run no script from their texts (%s)',
  async (number) => {
    const phone = await TestPhone.signedIn(server, number)
    await addHostileTextsToResponses(phone, server)
    const isQuiet = quietness(phone)
    let shown = 0
    for (const route of subpageRoutes.filter((_, index) => index % NUMBERS.length === NUMBERS.indexOf(number))) {
      await open(phone, route)
      await isQuiet()
      if (await openFirstRecord(phone, route)) await isQuiet()
      if (await closePages(phone.page, HOSTILE_MARKUP)) shown++
    }
    expect(shown, 'pages that show such texts').toBeGreaterThan(5)
    expect(await errors(phone)).toEqual([])
    expect(await phone.page.evaluate(() => 'ranHere' in window)).toBe(false)
    await phone.close()
  },
)
