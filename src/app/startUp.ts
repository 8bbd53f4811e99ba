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
 * After the browser had frozen the page, delays its requests until the database responds. In a tab that another one has
 * replaced, the database never responds: late requests would undo what the user has sent from the other tab.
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
