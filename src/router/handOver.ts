import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { router } from '.'

const RETRY = 100
const PAGE_READY = 80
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

async function takeRoute(route: string, show = true) {
  const arrived = router.push(`/${route.replace(/^\//, '')}`)
  // A page that is slow to come is awaited in sight, under its title bar.
  await Promise.race([arrived, new Promise((resolve) => setTimeout(resolve, PAGE_READY))])
  if (show) shell.views.current().show('pop-in')
  // The opener, which also sees to it, may have closed by then.
  setTimeout(NativeUtil.ensurePreload, NEXT_IDLE)
}

let current: (route: string, show?: boolean) => void = keepRoute

/** Other web views hand this one a route through `__setNewRouterURL__`. */
export function exposeHandOver() {
  shell.expose('__setNewRouterURL__', (route: string, show?: boolean) => current(route, show))
}

export function beginTakingRoutes() {
  current = (route, show) => void takeRoute(route, show)
}
