import { shell, type WebView } from '@shell'
import { NativeUtil } from '@/native'
import { isIdleViewAddress } from '@/native/addresses'
import { NativeUI } from '@/native/ui'
import { installUpdate } from '@/services/appVersion'
import { Utils } from '@/utils'
import { pause } from '@/utils/pause'

const OLDEST_ANDROID = '4.4.4'
const TOLD = '__version_tips__'
const REPEAT = 1000
const UPDATE = 0
const DISMISSED = -1

/** Warns of an outdated Android, unless the phone has noted that the user was warned. */
export async function warnOfOldSystem() {
  const { name, version } = shell.device.os
  // Doesn't warn if the browser hides the version of the system.
  if (
    name === 'iOS' ||
    !/^\d/.test(version) ||
    Utils.versionContrast(version, OLDEST_ANDROID) >= 0 ||
    NativeUtil.storage(TOLD)
  )
    return
  NativeUtil.storage(TOLD, true)
  await NativeUI.showDialog('版本提示', '当前系统版本过低，可能导致应用运行不稳定')
}

const openPages = () =>
  shell.views
    .all()
    .filter(({ layer, address }) => !layer && !isIdleViewAddress(address))
    .map(({ id, address }) => `${id} ${address}`)

/** Asks whether to update. Asks again if a newly opened page has closed the dialog. */
async function askForUpdate(description?: string): Promise<number> {
  const before = new Set(openPages())
  let timer: ReturnType<typeof setInterval> | undefined
  const keepInFront = (dialog: WebView) => {
    timer = setInterval(() => dialog.show(), REPEAT)
  }
  const answer = await NativeUI.showDialog(
    '版本更新',
    description || '发现新版本，是否立即更新？',
    ['更新', '退出应用'],
    keepInFront,
  )
  clearInterval(timer)
  const hasNavigated = openPages().some((page) => !before.has(page))
  return answer === DISMISSED && hasNavigated ? askForUpdate(description) : answer
}

/**
 * Whether a page holds input that would be lost by updating or quitting. Tab pages don't count: they hold only a search
 * text.
 */
function isEntering(): boolean {
  const tabs = shell.views.find('footerNav')?.children() ?? []
  return shell.views.all().some((view) => view.hasInput && !tabs.includes(view))
}

const hasNetwork = () => shell.network.type() !== 'none'

let checking = false

/**
 * Makes the user of an outdated version update or quit. The check may take long: a user who has begun a form by then
 * can finish it first.
 */
export async function checkApplicationVersion() {
  if (checking || !hasNetwork()) return
  checking = true
  try {
    const { data, status } = await NativeUtil.checkApplicationVersion()
    if (status >= 0) return
    while (isEntering()) await pause(REPEAT)
    // The update needs a network, which may be gone by now.
    if (!hasNetwork()) return
    if ((await askForUpdate(data.description)) === UPDATE) await installUpdate(data)
    else shell.quit()
  } catch (error) {
    shell.toast((error as Error).message)
  } finally {
    checking = false
  }
}
