import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { pagesByFolder } from '../../src/router/pages'
import type { PhoneWindow } from './phoneWindow'

const VIEWS = join(import.meta.dirname, '../../src/view')
/** Pages of the start and of the tab frame, which no other page opens. */
const ROOTS = ['/', 'login', 'footerNav', 'home', 'index', 'needHandle', 'report', 'personalCenter']

/** The routes of all pages that other pages open. */
export const subpageRoutes = Object.entries(pagesByFolder)
  .flatMap(([folder, rows]) =>
    rows
      .filter(([route, , page = route.split('/').at(-1)!]) => existsSync(join(VIEWS, folder, `${page}.vue`)))
      .map(([route]) => route),
  )
  .filter((route) => !ROOTS.includes(route))

/** Closes all pages over the workbench. Returns whether one of them contained the text. */
export const closePages = (page: Page, text = '') =>
  page.evaluate((text) => {
    const { stack } = (window as PhoneWindow).phone
    const opened = stack.views.filter(
      ({ address }) =>
        !/#\/(console|footerNav|index|home|needHandle|report|personalCenter|preload)(?![\w/])/.test(address),
    )
    const isShown = opened.some(({ frame }) => frame.contentDocument?.body?.textContent.includes(text))
    for (const view of opened) view.close('none')
    return isShown
  }, text)
