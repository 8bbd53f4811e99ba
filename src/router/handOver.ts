import { ref } from 'vue'
import type { Router } from 'vue-router'
import { shell } from '@shell'
import { nextTask } from '@shell/tasks'
import { holdRequests } from '@/app/request'
import { NativeUtil } from '@/native'
import { nextPaint } from '@/utils/nextPaint'
import { goTo } from './pageRoutes'

const RETRY = 100
const PAGE_READY = 80
const NOTICE = 500
const NEXT_IDLE = 300

let timer: ReturnType<typeof setTimeout> | null = null

/** Until this view's idle page stands, the newest route handed over waits for it. */
function keepRoute(route: string, show = true) {
  if (timer) clearTimeout(timer)
  timer = setTimeout(() => {
    timer = null
    current(route, show)
  }, RETRY)
}

/** A page that is only a little late comes without a notice before it. */
export const isPageLate = ref(false)

/** A page whose script is slow to come is awaited in sight, under its title and with a way back. */
function awaitInSight(router: Router, path: string) {
  setTimeout(() => {
    isPageLate.value = true
  }, NOTICE)
  NativeUtil.setNativeTitleText(router.resolve(path).meta.title as string | undefined)
  NativeUtil.backbuttonVisible(true)
}

async function takeRoute(router: Router, route: string, show = true) {
  const path = `/${route.replace(/^\//, '')}`
  const late = new Promise<'late'>((resolve) => setTimeout(() => resolve('late'), PAGE_READY))
  const come = Promise.race([goTo(router, path), late])
  if (show) holdRequests(come.then(nextPaint, nextPaint))
  if ((await come) === 'late') awaitInSight(router, path)
  // Drawing the page has taken its time: others get their turn.
  await nextTask()
  if (show) shell.views.current().show('pop-in')
  // The opener, which also sees to it, may have closed by then.
  setTimeout(NativeUtil.ensurePreload, NEXT_IDLE)
}

type TakeRoute = (route: string, show?: boolean) => void

/** Whoever looks into a web view from outside finds the entry and its timer there. */
const entry = window as unknown as { __setNewRouterURL__: TakeRoute; __setNewRouterURLTimer__: typeof timer }

let current: TakeRoute = keepRoute

/** Other web views hand this one a route through `__setNewRouterURL__`. */
export function exposeHandOver() {
  entry.__setNewRouterURL__ = (route, show) => current(route, show)
  Object.defineProperty(entry, '__setNewRouterURLTimer__', { get: () => timer, configurable: true })
  shell.expose('__setNewRouterURL__', entry.__setNewRouterURL__)
}

export function beginTakingRoutes(router: Router) {
  current = (route, show) => void takeRoute(router, route, show)
}
