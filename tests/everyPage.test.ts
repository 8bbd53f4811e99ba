import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { answerWithHostileTexts, HOSTILE } from './support/hostileTexts'
import type { PhoneWindow } from './support/phoneWindow'
import { closePages, routes } from './support/routes'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

const open = (phone: TestPhone, route: string) =>
  phone.page.evaluate((target) => {
    const { NativeUtil } = (window as PhoneWindow).phone.stack.front()!.frame.contentWindow!
    NativeUtil.showPreload(NativeUtil.getPreload(), target, true)
  }, route)

const openFirstRecord = (phone: TestPhone, route: string) =>
  phone.page.evaluate((target) => {
    const { frame, address } = (window as PhoneWindow).phone.stack.front()!
    const row = address.includes(`#/${target}`) && frame.contentDocument?.querySelector<HTMLElement>('.row-button')
    if (row) row.click()
    return Boolean(row)
  }, route)

/** Waits until the phone has asked for nothing for a moment; some pages never stop asking. */
function quietness({ context }: TestPhone) {
  let changed = 0
  const pending = new Set<unknown>()
  const ended = (request: unknown) => {
    changed = Date.now()
    pending.delete(request)
  }
  context.on('request', (request) => {
    changed = Date.now()
    pending.add(request)
  })
  context.on('requestfinished', ended)
  context.on('requestfailed', ended)
  return async () => {
    const started = (changed = Date.now())
    while (Date.now() - started < 3000 && (pending.size || Date.now() - changed < 250)) {
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
  }
}

/** Errors that no page has dealt with; a refusal for want of a record's key is none. */
const errors = async (phone: TestPhone) =>
  (await phone.view('console')).evaluate(async () => {
    const rows = await window.DBUtils.sql.select<{ errmsg: string; trigger: string; error: unknown }>('t_debug_log')
    return rows
      .filter(({ error }) => JSON.stringify(error).includes('"stack"'))
      .map(({ errmsg, trigger }) => `${trigger}: ${errmsg}`)
  })

const NUMBERS = ['13800000001', '13800000002', '13800000003', '13800000006']

test.concurrent.each(NUMBERS)(
  'every page and its first record open without an error, and run no text (%s)',
  async (number) => {
    const phone = await TestPhone.signedIn(server, number)
    await answerWithHostileTexts(phone, server)
    const isQuiet = quietness(phone)
    let shown = 0
    for (const route of routes.filter((_, index) => index % NUMBERS.length === NUMBERS.indexOf(number))) {
      await open(phone, route)
      await isQuiet()
      if (await openFirstRecord(phone, route)) await isQuiet()
      if (await closePages(phone.page, HOSTILE)) shown++
    }
    expect(shown, 'pages that show such texts').toBeGreaterThan(5)
    expect(await errors(phone)).toEqual([])
    expect(await phone.page.evaluate(() => 'ranHere' in window)).toBe(false)
    await phone.close()
  },
)
