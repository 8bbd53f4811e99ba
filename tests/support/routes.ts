import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { pages } from '../../src/router/pages'
import type { PhoneWindow } from './phoneWindow'

const VIEWS = join(import.meta.dirname, '../../src/view')
/** Those that belong to the start have no way back. */
const ROOTS = ['/', 'login', 'footerNav', 'home', 'index', 'needHandle', 'report', 'personalCenter']

/** Every page that opens from another. */
export const routes = Object.entries(pages)
  .flatMap(([folder, rows]) =>
    rows
      .filter(([route, , page = route.split('/').at(-1)!]) => existsSync(join(VIEWS, folder, `${page}.vue`)))
      .map(([route]) => route),
  )
  .filter((route) => !ROOTS.includes(route))

/** Closes all that has come over the workbench, and says whether it has shown the text. */
export const closePages = (page: Page, text = '') =>
  page.evaluate((wanted) => {
    const { stack } = (window as PhoneWindow).phone
    const opened = stack.views.filter(
      ({ address }) =>
        !/#\/(console|footerNav|index|home|needHandle|report|personalCenter|preload)(?![\w/])/.test(address),
    )
    const isShown = opened.some(({ frame }) => frame.contentDocument?.body?.textContent.includes(wanted))
    for (const view of opened) view.close('none')
    return isShown
  }, text)
