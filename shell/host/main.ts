import './phone.css'
import { DatabaseOpenElsewhereError, openDatabase, type DatabaseHost } from '../services/database/host'
import { openFileStore } from '../services/files'
import { isPhoneClearedError, isPhoneFullError } from '../services/fullPhone'
import { type StoragePersistenceHost, createStoragePersistenceHost } from '../services/keeping'
import { createSessionStore } from '../services/sessionStore'
import { openStorage } from '../services/storage'
import type { Settings } from '../types'
import { interceptBackButton, watchBackSwipes } from './backKey'
import { showStorageError } from './fullness'
import { keepAboveKeyboard } from './keyboard'
import { showNoticeUntilConfirmed, findStartObstacle, showNotice } from './notices'
import 'virtual:icon-font.css'
import { Phone } from './phone'
import { IncompletePackageError, storeWholePackage, waitForServiceWorker, registerServiceWorker } from './package'
import { createSecondTapGuard } from './secondTap'
import { runInSingleTab } from './singleTab'
import { showToast } from './toast'

const LAUNCHER = '_www/index.html'
/** In ms. */
const MAX_SPLASH_TIME = 18000

/** Values for settings that the installation leaves out. */
const defaults: Settings = {
  server: '',
  officeViewer: null,
  endpoints: {},
  objectStorage: true,
  mapTiles: null,
  videoService: '',
}

async function loadSettings(): Promise<Settings> {
  const settings = await fetch('/settings.json')
    .then(async (answer) => ({ ...defaults, ...((await answer.json()) as Partial<Settings>) }))
    .catch((cause: unknown) => {
      throw new IncompletePackageError("settings.json can't be read", { cause })
    })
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

function startPhone(
  services: { database: DatabaseHost; storage: Awaited<ReturnType<typeof openStorage>> },
  rest: {
    files: Awaited<ReturnType<typeof openFileStore>>
    keeping: StoragePersistenceHost
    settings: Settings
  },
) {
  const backButton = interceptBackButton(() => phone.pressBack())
  const guardTaps = createSecondTapGuard(() => phone.stack.scene())
  guardTaps(window)
  const phone = new Phone(document.getElementById('phone')!, {
    ...services,
    ...rest,
    session: createSessionStore(),
    closeSplash,
    quit: () => quit(phone, backButton.release),
    watchPage(page) {
      guardTaps(page)
      page.addEventListener('click', backButton.guard, { capture: true, once: true })
      watchBackSwipes(page, () => phone.pressBack())
    },
  })
  Object.assign(window, { phone })
  if (window.visualViewport) keepAboveKeyboard(document.documentElement, window.visualViewport)
  setTimeout(closeSplash, MAX_SPLASH_TIME)
  phone.open({ id: 'launcher', address: LAUNCHER }).show()
  return phone
}

/** Tells the user that the browser has cleared the application's data, and how many unsent records are lost. */
async function tellCleared({ unsent }: { unsent: number }) {
  const loss = unsent ? `，其中 ${unsent} 条没有上传的内容已经丢失` : ''
  await showNoticeUntilConfirmed(
    `浏览器清除了本应用保存在手机上的数据${loss}。请重新登录，并把应用添加到主屏幕，避免再次被清除。`,
    '知道了',
  )
}

/**
 * Closes the database when the browser freezes the page after the user has left it: a new page couldn't open the files.
 */
function letGoWhenLeft(database: DatabaseHost) {
  addEventListener('pagehide', ({ persisted }) => {
    if (persisted) database.terminate()
  })
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted) location.reload()
  })
}

async function start() {
  const obstacle = findStartObstacle()
  if (obstacle) return showNotice(obstacle)
  await registerServiceWorker()
  await runInSingleTab(async () => {
    const [database, files, keeping, settings] = await Promise.all([
      openDatabase(),
      openFileStore(),
      createStoragePersistenceHost(),
      loadSettings(),
      waitForServiceWorker(),
    ])
    letGoWhenLeft(database)
    const storage = await openStorage(database, (error) => {
      if (isPhoneClearedError(error) || isPhoneFullError(error)) showStorageError(error)
      else showToast('手机没能保存刚才的数据，请重试。')
    })
    const cleared = storage.keys().length ? null : keeping.noteOfLastRun
    const phone = startPhone({ database, storage }, { files, keeping, settings })
    if (cleared) void tellCleared(cleared)
    void storeWholePackage()
    // Fetches the files that couldn't be loaded earlier, before the phone is without a network again.
    addEventListener('online', () => void storeWholePackage())
    return () => {
      phone.end()
      database.close()
    }
  })
}

function explainFailedStart(error: unknown): string {
  if (error instanceof IncompletePackageError) return '应用没有下载完整，暂时无法启动：请检查网络和手机空间，然后重试。'
  if (error instanceof DatabaseOpenElsewhereError)
    return '应用还在另一个标签页或窗口中打开：请先在那里关闭，或关闭整个浏览器，然后重试。'
  return '手机拒绝了本地存储，应用无法保存您的数据：请关闭无痕模式或清理手机空间，然后重试。'
}

start().catch((error: unknown) => {
  showNotice({
    text: explainFailedStart(error),
    detail: error instanceof Error ? error.message : String(error),
    action: '重试',
    run: () => location.reload(),
  })
})
