import { ref } from 'vue'
import type { Router } from 'vue-router'
import { shell } from '@shell'
import { waitForNextTask } from '@shell/tasks'
import { delayRequestsUntil } from '@/app/request'
import { NativeUtil } from '@/native'
import { waitForPaint } from '@/utils/nextPaint'
import { goToPage } from './pageRoutes'

const RETRY = 100
const PAGE_READY = 80
const NOTICE = 500
const NEXT_IDLE = 300

let timer: ReturnType<typeof setTimeout> | null = null

/**
 * Handles a route that arrives before this view's idle page has loaded: tries again until then. A newer route replaces
 * it.
 */
function keepRoute(route: string, show = true) {
  if (timer) clearTimeout(timer)
  timer = setTimeout(() => {
    timer = null
    current(route, show)
  }, RETRY)
}

/** Set half a second after a slow page was opened: the idle page then shows a loading sign until that page appears. */
export const isPageLoadingSlowly = ref(false)

/** Shows title and back button of a page whose script is still loading and, after half a second, a notice. */
function awaitInSight(router: Router, path: string) {
  setTimeout(() => {
    isPageLoadingSlowly.value = true
  }, NOTICE)
  NativeUtil.setNativeTitleText(router.resolve(path).meta.title as string | undefined)
  NativeUtil.backbuttonVisible(true)
}

async function takeRoute(router: Router, route: string, show = true) {
  const path = `/${route.replace(/^\//, '')}`
  const late = new Promise<'late'>((resolve) => setTimeout(() => resolve('late'), PAGE_READY))
  const come = Promise.race([goToPage(router, path), late])
  if (show) delayRequestsUntil(come.then(waitForPaint, waitForPaint))
  if ((await come) === 'late') awaitInSight(router, path)
  // Lets other web views run first: they share one thread, and drawing the page has taken time.
  await waitForNextTask()
  if (show) shell.views.current().show('pop-in')
  // Creates the next idle view. The view that opened this page does so, too, but may be closed by then.
  setTimeout(NativeUtil.ensurePreload, NEXT_IDLE)
}

type TakeRoute = (route: string, show?: boolean) => void

/** Scripts outside the application find the function and its timer on `window`. */
const entry = window as unknown as { __setNewRouterURL__: TakeRoute; __setNewRouterURLTimer__: typeof timer }

let current: TakeRoute = keepRoute

/** Lets other web views open a page in this one: they call `__setNewRouterURL__` with its route. */
export function exposeRouteHandOver() {
  entry.__setNewRouterURL__ = (route, show) => current(route, show)
  Object.defineProperty(entry, '__setNewRouterURLTimer__', { get: () => timer, configurable: true })
  shell.expose('__setNewRouterURL__', entry.__setNewRouterURL__)
}

export function startAcceptingRoutes(router: Router) {
  current = (route, show) => void takeRoute(router, route, show)
}
