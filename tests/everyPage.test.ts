import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import type { WebView } from '../shell/types'
import { pages } from '../src/router/pages'
import { startSite, TestPhone } from './support/site'

const VIEWS = join(import.meta.dirname, '../src/view')
/** Those that belong to the start have no way back. */
const ROOTS = ['/', 'login', 'footerNav', 'home', 'index', 'needHandle', 'report', 'personalCenter']

const routes = Object.entries(pages).flatMap(([folder, rows]) => rows
  .filter(([route, , page = route.split('/').at(-1)!]) => existsSync(join(VIEWS, folder, `${page}.vue`)))
  .map(([route]) => route))
  .filter((route) => !ROOTS.includes(route))

let server: SampleServer

beforeAll(async () => { server = await startSite() })
afterAll(() => server.close())

interface HostPage {
  phone: { stack: { front(): WebView & { frame: HTMLIFrameElement }; views: WebView[] } }
}

/** Opens the page, gives it a moment for its first answers, and closes everything that has come over the workbench. */
const visit = (phone: TestPhone, route: string) => phone.page.evaluate(async (target) => {
  const { stack } = (window as unknown as HostPage).phone
  const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))
  const known = new Set(stack.views)
  const { NativeUtil } = stack.front().frame.contentWindow!
  NativeUtil.showPreload(NativeUtil.getPreload(), target, true)
  await pause(900)
  for (const view of [...stack.views]) if (!known.has(view) && !view.address.includes('#/preload')) view.close('none')
  for (const view of [...known]) if (view.address.includes(`#/${target}`)) view.close('none')
  await pause(50)
}, route)

/** Errors that no page has dealt with; a refusal for want of a record's key is none. */
const errors = async (phone: TestPhone) => (await phone.view('console')).evaluate(async () => {
  const rows = await window.DBUtils.sql.select<{ errmsg: string; trigger: string; error: unknown }>('t_debug_log')
  return rows.filter(({ error }) => JSON.stringify(error).includes('"stack"'))
    .map(({ errmsg, trigger }) => `${trigger}: ${errmsg}`)
})

test.concurrent.each([0, 1])('every page opens without an error, also by its bare address (half %i)', async (half) => {
  const phone = await TestPhone.signedIn(server, half ? '13800000001' : '13800000006')
  for (const route of routes.filter((_, index) => index % 2 === half)) await visit(phone, route)
  expect(await errors(phone)).toEqual([])
  await phone.close()
})
