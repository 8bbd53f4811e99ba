import { type Ref, ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isConnectionUnnamed } from '@/app/mobileData'
import { agreesToStart, mayStartByItself } from '@/app/wifiOnly'
import { clearCameraPhotosDaily } from '@/native/photos/leftovers'
import { desktopSyncHandler } from '@/services/workbench'
import { unfinishedSteps } from '@/sync/unfinished'
import { Utils } from '@/utils'

/** Leaves the page time to settle before the phone gets busy. */
const SETTLES = 1000

interface PullDown {
  autoPullDownRefresh(): unknown
  finishPullDown(hasSucceeded?: boolean): void
}

/** The quick synchronisation of the current project, one at a time; its progress stands where the page is pulled down. */
export function useQuickSync(
  online: Readonly<Ref<boolean>>,
  area: Readonly<Ref<PullDown | null>>,
  finished: () => void,
) {
  const syncing = ref(false)
  const failed = ref(false)
  const percent = ref('0.00')
  /** It was due on a network that the user doesn't want it to take. */
  const owed = ref(false)

  async function synchronise(): Promise<boolean> {
    try {
      await desktopSyncHandler((done) => {
        percent.value = done.toFixed(2)
      })
      return !(await unfinishedSteps()).length
    } catch (error) {
      failed.value = true
      shell.toast('同步发生异常')
      Utils.showErrorTips(error, 'index sync', '255')
      return false
    }
  }

  async function run() {
    owed.value = false
    if (syncing.value) return
    syncing.value = true
    failed.value = false
    percent.value = '0.00'
    void area.value?.autoPullDownRefresh()
    const isComplete = await synchronise()
    syncing.value = false
    area.value?.finishPullDown(isComplete)
    finished()
    await clearCameraPhotosDaily().catch(logFailure)
  }

  function hasNetwork() {
    if (!online.value) shell.toast('当前无可用网络')
    return online.value
  }

  /** On the user's wish. */
  async function start() {
    if (syncing.value) return
    if (hasNetwork() && (await agreesToStart())) await run()
    else area.value?.finishPullDown(false)
  }

  /** Whoever has pulled the page down by then needs nothing more: what runs also brings a project chosen meanwhile. */
  const soon = (act: () => Promise<void>) => () =>
    void setTimeout(() => {
      if (!syncing.value) void act()
    }, SETTLES)

  /** Off the Wi-Fi that the user wants it to take it waits, and asks only where the phone can't tell which one it has. */
  const startSoon = soon(async () => {
    if (!hasNetwork()) return
    owed.value = !mayStartByItself()
    if (!owed.value || (isConnectionUnnamed() && (await agreesToStart()))) await run()
  })

  /** After a change of project: its data are missing, so that the user is asked, or told what they wait for. */
  const follow = soon(async () => {
    if (!hasNetwork()) return
    owed.value = true
    if (await agreesToStart()) await run()
    else shell.toast('连接WIFI后自动同步该项目')
  })

  const catchUp = () => {
    if (owed.value && mayStartByItself()) void run()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, catchUp)

  return { syncing, failed, owed, percent, start, startSoon, follow }
}
