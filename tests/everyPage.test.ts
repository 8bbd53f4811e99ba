import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type SampleServer, samplePassword } from '../server/start'
import { addHostileTexts, HOSTILE_MARKUP } from './support/hostileTexts'
import { rewriteAsOtherServer } from './support/otherForms'
import { MAX_WAIT } from './support/patience'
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

/** Changes every response of the server's actions that the phone gets from now on. */
const rewriteResponses = ({ context }: TestPhone, rewrite: (answer: object) => object) =>
  context.route('**/MORV.Api.*/**', async (route) => {
    const { pathname, search } = new URL(route.request().url())
    const response = await route.fetch({ url: server.url + pathname + search })
    const answer = (await response.json().catch(() => null)) as object | null
    await route.fulfill(answer ? { response, json: rewrite(answer) } : { response })
  })

/** Signs in on a phone whose server writes its data in another form. Returns after the first synchronisation. */
async function signInToOtherServer(number: string) {
  const phone = await TestPhone.start(server.url)
  await rewriteResponses(phone, rewriteAsOtherServer)
  await phone.signIn(number, samplePassword)
  await phone.inFront('console')
  await (await phone.view('console')).getByText('数据同步', { exact: true }).waitFor()
  return phone
}

/** The text of the page in front. Leaves out what may differ between two phones: minutes, and slashes in dates. */
async function shownText({ page }: TestPhone) {
  const text = await page.evaluate(
    () => (window as PhoneWindow).phone.stack.front()!.frame.contentDocument?.body?.innerText,
  )
  return text?.replaceAll('/', '-').replace(/\d+分钟/g, '')
}

const NUMBERS = ['13800000001', '13800000002', '13800000003', '13800000006']
/** Shows other messages on each of a user's phones: a message is sent to the first that asks for it. */
const MESSAGES = 'console/messageList'

test.concurrent.each(NUMBERS)(
  'every page and its first record open without an error, run no script from their texts, and show the same whatever form the server gives its values (%s)',
  async (number) => {
    const phones = await Promise.all([TestPhone.signedIn(server, number), signInToOtherServer(number)])
    await rewriteResponses(phones[0], addHostileTexts)
    await rewriteResponses(phones[1], (answer) => addHostileTexts(rewriteAsOtherServer(answer)))
    const waits = phones.map(quietness)
    async function compare(what: string) {
      await Promise.all(waits.map((isQuiet) => isQuiet()))
      if (what.includes(MESSAGES)) return
      // Waits once more if they differ: one of the phones may be slower.
      await vi.waitFor(
        async () => {
          const [text, other] = await Promise.all(phones.map(shownText))
          expect(other, what).toBe(text)
        },
        { timeout: MAX_WAIT, interval: 200 },
      )
    }
    let shown = 0
    for (const route of subpageRoutes.filter((_, index) => index % NUMBERS.length === NUMBERS.indexOf(number))) {
      await Promise.all(phones.map((phone) => open(phone, route)))
      await compare(route)
      const areOpened = await Promise.all(phones.map((phone) => openFirstRecord(phone, route)))
      if (areOpened.includes(true)) {
        // A slower phone may only now get the rows.
        for (const phone of phones.filter((_, index) => !areOpened[index]))
          await vi.waitUntil(() => openFirstRecord(phone, route), { timeout: MAX_WAIT, interval: 200 })
        await compare(`first record of ${route}`)
      }
      const areShown = await Promise.all(phones.map(({ page }) => closePages(page, HOSTILE_MARKUP)))
      if (areShown.includes(true)) shown++
    }
    expect(shown, 'pages that show such texts').toBeGreaterThan(5)
    for (const phone of phones) {
      expect(await errors(phone)).toEqual([])
      expect(await phone.page.evaluate(() => 'ranHere' in window)).toBe(false)
      await phone.close()
    }
  },
)
