import { shell, type WebView } from '@shell'
import { NativeUtil } from '@/native'
import { isIdleAddress } from '@/native/addresses'
import { NativeUI } from '@/native/ui'
import { fetchUpdate } from '@/services/appVersion'
import { Utils } from '@/utils'
import { pause } from '@/utils/pause'

const OLDEST_ANDROID = '4.4.4'
const TOLD = '__version_tips__'
const REPEAT = 1000
const UPDATE = 0
const DISMISSED = -1

/** Once for each installation. */
export async function warnOfOldSystem() {
  const { name, version } = shell.device.os
  // Some browsers don't tell: that says nothing about the system's age.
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
    .filter(({ layer, address }) => !layer && !isIdleAddress(address))
    .map(({ id, address }) => `${id} ${address}`)

/** A navigation takes dialogs down, which is no answer: the question comes again. */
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

/** Neither answer would leave anything of what somebody is just entering. The tabs hold no more than a search. */
function isEntering(): boolean {
  const tabs = shell.views.find('footerNav')?.children() ?? []
  return shell.views.all().some((view) => view.hasInput && !tabs.includes(view))
}

const hasNetwork = () => shell.network.type() !== 'none'

let checking = false

/**
 * Nobody goes on working with an outdated version: they update, or leave. On a slow line that is known late: whoever has
 * begun a form by then ends it first.
 */
export async function checkApplicationVersion() {
  if (checking || !hasNetwork()) return
  checking = true
  try {
    const { data, status } = await NativeUtil.checkApplicationVersion()
    if (status >= 0) return
    while (isEntering()) await pause(REPEAT)
    // By then its user may be in a basement, where nobody could update.
    if (!hasNetwork()) return
    if ((await askForUpdate(data.description)) === UPDATE) await fetchUpdate(data)
    else shell.quit()
  } catch (error) {
    shell.toast((error as Error).message)
  } finally {
    checking = false
  }
}
