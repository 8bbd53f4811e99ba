import { shell, type WebView } from '@shell'
import { isIdleViewAddress, pageAddress } from '@/native/addresses'
import { session, storage } from '@/native/stores'
import { SESSION_KEY } from '@/config/keys'
import { pause } from '@/utils/pause'
import type { UserInfo } from './permissions'
import { tabsForPermission } from './tabs'

/** In px: the tab pages leave this height free for the tab bar of the frame. */
const TAB_BAR = 50
const FRAME_SETTLES = 300
const START_TAB_SETTLES = 500
const RETRY = 500

/** The number of the event that closes the login page. */
const CHILDREN_CLOSE = 1

/** Stores the addresses of the new views, and of the idle view that the login page may have left open. */
function writeDictionary(views: WebView[]) {
  const idle = shell.views.all().filter(({ address }) => isIdleViewAddress(address))
  session(
    SESSION_KEY.WEBVIEW_DICTIONARY,
    Object.fromEntries([...views, ...idle].map(({ id, address }) => [id, address])),
  )
}

function finish(opened: WebView) {
  shell.closeSplash()
  opened.show()
  shell.views.current().close('none')
}

function openLogin() {
  const login = shell.views.create({ id: 'login', address: pageAddress('login') })
  writeDictionary([login])
  login.on('rendered', () => finish(login))
}

/** Repeats the call until the frame's page has loaded and shows its start tab. */
async function showStartTab(frame: WebView) {
  while ((await frame.callForResult('initMainPageHandler')) !== true) await pause(RETRY)
}

async function showFrame(frame: WebView, opener: WebView | null) {
  await pause(FRAME_SETTLES)
  await showStartTab(frame)
  await pause(START_TAB_SETTLES)
  opener?.call('EventUtil.trigger', CHILDREN_CLOSE)
  finish(frame)
}

function openFrame(permission: UserInfo['permission']) {
  const opener = shell.views.current().opener
  const frame = shell.views.create({ id: 'footerNav', address: pageAddress('footerNav') })
  const children = tabsForPermission(permission).map(({ view, route }) => {
    const child = shell.views.create({ id: view, address: pageAddress(route), style: { top: 0, bottom: TAB_BAR } })
    frame.append(child)
    return child
  })
  writeDictionary([frame, ...children])
  frame.on('loaded', () => void showFrame(frame, opener))
  // The login page closes the frame if the login has ended meanwhile: the launcher then closes, too.
  frame.on('close', () => finish(frame))
}

function launch() {
  shell.session.clear()
  const user = storage<UserInfo>('UserInfo')
  if (storage('UserToken') && user?.permission) openFrame(user.permission)
  else openLogin()
}

launch()
