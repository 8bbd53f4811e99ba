import { type App, nextTick } from 'vue'
import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { router } from '@/router'
import { goToPage } from '@/router/pageRoutes'
import { installBackKey } from './backKey'
import { logUncaughtErrors } from './errorLog'
import { watchNetworkState } from './events'
import { keepFocusedFieldVisible } from './fieldInSight'
import { installGlobalProperties } from './globals'
import { shrinkLongPlaceholders } from './hints'
import { correctNumberTyping } from './numberFields'
import { requestStorageAddressOnceOnline } from './objectStorage'
import { delayRequestsUntil } from './request'
import { installKeyboardClicks } from './roleKeys'

/** Keeps one rem at a sixteenth of the page's width. */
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
  requestAnimationFrame(() => setTimeout(shell.reportRendered))
}

/** Makes room for the native title bar and closes all other native views: each page adds its own. */
function keepTitleOnly() {
  const views = shell.views.current().nativeViews()
  if (!views.some(({ id }) => id.includes('titleText'))) return
  document.body.style.paddingTop = '50px'
  for (const view of views) if (!view.id.includes('titleText')) view.close()
}

/**
 * Delays the requests of a page that the browser had frozen until the database responds. It never does if another tab
 * has taken over: a late request would undo what the user has sent there since.
 */
function delayRequestsAfterFreeze() {
  document.addEventListener('resume', () => delayRequestsUntil(shell.database.run([]).catch(() => undefined)))
}

/** Starts the application in this web view, once the scripts have loaded. */
export function startUp(app: App) {
  logUncaughtErrors(app)
  installGlobalProperties(app)
  app.use(router)
  void goToPage(router, location.hash.slice(1) || '/')
  app.mount('#app')
  followWidth()
  installBackKey()
  installKeyboardClicks()
  shrinkLongPlaceholders()
  correctNumberTyping()
  keepFocusedFieldVisible()
  requestStorageAddressOnceOnline()
  watchNetworkState()
  delayRequestsAfterFreeze()
  NativeUtil.ensurePreload()
  keepTitleOnly()
  void reportFirstPaint()
}
