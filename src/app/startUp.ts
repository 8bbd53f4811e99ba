import { type App, nextTick } from 'vue'
import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { router } from '@/router'
import { goTo } from '@/router/pageRoutes'
import { installBackKey } from './backKey'
import { logUncaughtErrors } from './errorLog'
import { connectNetwork } from './events'
import { keepFieldInSight } from './fieldInSight'
import { installMembers } from './globals'
import { keepHintsWhole } from './hints'
import { connectObjectStorage } from './objectStorage'
import { installRoleKeys } from './roleKeys'

/** One rem is a sixteenth of the page's width, on every phone. */
function followWidth() {
  const resize = () => {
    document.documentElement.style.fontSize = `${(document.body.clientWidth / 100) * 6.25}px`
  }
  resize()
  new ResizeObserver(resize).observe(document.body)
}

async function reportFirstPaint() {
  await router.isReady()
  await nextTick()
  requestAnimationFrame(() => setTimeout(shell.rendered))
}

/** A web view begins with its title bar as its only native sub-view; the page adds its own. */
function keepTitleOnly() {
  const views = shell.views.current().nativeViews()
  if (!views.some(({ id }) => id.includes('titleText'))) return
  document.body.style.paddingTop = '50px'
  for (const view of views) if (!view.id.includes('titleText')) view.close()
}

/** What each web view does once, when its scripts have loaded. */
export function startUp(app: App) {
  logUncaughtErrors(app)
  installMembers(app)
  app.use(router)
  void goTo(router, location.hash.slice(1) || '/')
  app.mount('#app')
  followWidth()
  installBackKey()
  installRoleKeys()
  keepHintsWhole()
  keepFieldInSight()
  connectObjectStorage()
  connectNetwork()
  NativeUtil.ensurePreload()
  keepTitleOnly()
  void reportFirstPaint()
}
