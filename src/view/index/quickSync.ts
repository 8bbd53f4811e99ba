import { type Ref, ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isConnectionTypeUnknown } from '@/app/mobileData'
import { confirmLoadWithoutWifi, mayLoadUnrequestedData } from '@/app/wifiOnly'
import { deleteUnneededPhotosOnceADay } from '@/native/photos/leftovers'
import { desktopSyncHandler } from '@/services/workbench'
import { readUnfinishedSyncSteps } from '@/sync/unfinished'
import { logHandledError } from '@/utils'

/** In ms. The page settles before an automatic synchronisation makes the phone busy. */
const START_DELAY = 1000

interface PullDown {
  autoPullDownRefresh(): unknown
  finishPullDown(hasSucceeded?: boolean): void
}

/**
 * Runs the quick synchronisation of the current project, one at a time. The pull-down area of the page shows its
 * progress.
 */
export function useQuickSync(
  online: Readonly<Ref<boolean>>,
  area: Readonly<Ref<PullDown | null>>,
  finished: () => void,
) {
  const syncing = ref(false)
  const failed = ref(false)
  const percent = ref('0.00')
  /** A synchronisation is due, but waits for a network, or for Wi-Fi if the user allows no other. */
  const owed = ref(false)

  async function synchronise(): Promise<boolean> {
    try {
      await desktopSyncHandler((done) => {
        percent.value = done.toFixed(2)
      })
      return !(await readUnfinishedSyncSteps()).length
    } catch (error) {
      failed.value = true
      shell.toast('同步发生异常')
      logHandledError(error, 'index sync', '255')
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
    await deleteUnneededPhotosOnceADay().catch(logFailure)
  }

  function hasNetwork() {
    if (!online.value) shell.toast('当前无可用网络')
    return online.value
  }

  /** Starts a synchronisation that the user has asked for. */
  async function start() {
    if (syncing.value) return
    if (hasNetwork() && (await confirmLoadWithoutWifi())) await run()
    else area.value?.finishPullDown(false)
  }

  /** Delays `act`, and drops it if a synchronisation is running by then: that one loads the current project already. */
  const soon = (act: () => Promise<void>) => () =>
    void setTimeout(() => {
      if (!syncing.value) void act()
    }, START_DELAY)

  /**
   * Synchronises at the start of the application. If the user allows only Wi-Fi, waits for Wi-Fi, or asks him if the
   * phone doesn't know its kind of network.
   */
  const startSoon = soon(async () => {
    if (!hasNetwork()) return
    owed.value = !mayLoadUnrequestedData()
    if (!owed.value || (isConnectionTypeUnknown() && (await confirmLoadWithoutWifi()))) await run()
  })

  /**
   * Synchronises a newly chosen project, whose data may be missing. If the user allows only Wi-Fi, asks him before
   * loading on mobile data.
   */
  const follow = soon(async () => {
    owed.value = true
    if (!hasNetwork()) return
    if (await confirmLoadWithoutWifi()) await run()
    else shell.toast('连接WIFI后自动同步该项目')
  })

  const catchUp = () => {
    if (owed.value && mayLoadUnrequestedData()) void run()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, catchUp)

  return { syncing, failed, owed, percent, start, startSoon, follow }
}
