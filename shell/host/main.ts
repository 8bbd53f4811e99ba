import './phone.css'
import { openDatabase, type DatabaseHost } from '../services/database/host'
import { openFiles } from '../services/files'
import { sessionStore } from '../services/sessionStore'
import { openStorage } from '../services/storage'
import type { Settings } from '../types'
import { ownBackButton, watchSwipes } from './backKey'
import { keepAboveKeyboard } from './keyboard'
import { findObstacle, showNotice } from './notices'
import 'virtual:icon-font.css'
import { Phone } from './phone'
import { IncompleteError, keepPackage, packageReady, registerPackage } from './package'
import { dropSecondTaps } from './secondTap'
import { holdPhone } from './singleTab'
import { showToast } from './toast'

const LAUNCHER = '_www/index.html'
const SPLASH_LONGEST = 18000

/** What an installation doesn't set. */
const defaults: Settings = {
  server: '', officeViewer: null, endpoints: {}, objectStorage: true, mapTiles: null, videoService: '',
}

async function loadSettings(): Promise<Settings> {
  const settings = await fetch('/settings.json')
    .then(async (answer) => ({ ...defaults, ...await answer.json() as Partial<Settings> }))
    .catch((cause: unknown) => { throw new IncompleteError('settings.json can\'t be read', { cause }) })
  return { ...settings, server: (settings.server || location.origin).replace(/\/+$/, '') }
}

function closeSplash() {
  document.getElementById('splash')?.remove()
}

function quit(phone: Phone, release: () => void) {
  for (const view of phone.stack.views) view.close('none')
  release()
  showNotice({ text: '应用已退出。', action: '重新打开', run: () => location.reload() })
}

function startPhone(services: { database: DatabaseHost; storage: Awaited<ReturnType<typeof openStorage>> }, rest: {
  files: Awaited<ReturnType<typeof openFiles>>; settings: Settings
}) {
  const backButton = ownBackButton(() => phone.pressBack())
  const guardTaps = dropSecondTaps(() => phone.stack.scene())
  guardTaps(window)
  const phone = new Phone(document.getElementById('phone')!, {
    ...services, ...rest, session: sessionStore(), closeSplash,
    quit: () => quit(phone, backButton.release),
    watchPage(page) {
      guardTaps(page)
      page.addEventListener('click', backButton.guard, { capture: true, once: true })
      watchSwipes(page, () => phone.pressBack())
    },
  })
  Object.assign(window, { phone })
  if (window.visualViewport) keepAboveKeyboard(document.documentElement, window.visualViewport)
  setTimeout(closeSplash, SPLASH_LONGEST)
  phone.open({ id: 'launcher', address: LAUNCHER }).show()
}

async function start() {
  const obstacle = findObstacle()
  if (obstacle) return showNotice(obstacle)
  await registerPackage()
  await holdPhone(async () => {
    const [database, files, settings] = await Promise.all([
      openDatabase(), openFiles(), loadSettings(), packageReady(),
    ])
    const storage = await openStorage(database, () => showToast('手机没能保存刚才的数据，可能存储空间已满：请清理空间后重试。'))
    startPhone({ database, storage }, { files, settings })
    void navigator.storage.persist?.()
    void keepPackage()
    // What a broken line has withheld would be missing in the next basement.
    addEventListener('online', () => void keepPackage())
    return () => database.close()
  })
}

start().catch((error: unknown) => {
  showNotice({
    text: error instanceof IncompleteError
      ? '应用没有下载完整，暂时无法启动：请检查网络和手机空间，然后重试。'
      : '手机拒绝了本地存储，应用无法保存您的数据：请关闭无痕模式或清理手机空间，然后重试。',
    detail: error instanceof Error ? error.message : String(error),
    action: '重试',
    run: () => location.reload(),
  })
})
