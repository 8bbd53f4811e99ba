import { onScopeDispose, type Ref, ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isConnectionUnnamed } from '@/app/mobileData'
import { agreesToStart, mayStartByItself } from '@/app/wifiOnly'
import { desktopSyncHandler } from '@/sync/quick'
import { Utils } from '@/utils'

/** Leaves the page time to settle before the phone gets busy. */
const SETTLES = 1000

/** The quick synchronisation of the current project; one at a time. */
export function useQuickSync(online: Readonly<Ref<boolean>>, finished: () => void) {
  const syncing = ref(false)
  const failed = ref(false)
  const percent = ref('0.00')
  /** It was due while there was no network, or none that the user wants it to take. */
  let owed = false

  async function run() {
    if (syncing.value) return
    owed = false
    syncing.value = true
    failed.value = false
    percent.value = '0.00'
    try {
      await desktopSyncHandler((done) => { percent.value = done.toFixed(2) })
    } catch (error) {
      failed.value = true
      shell.toast('同步发生异常')
      Utils.showErrorTips(error, 'index sync', '255')
    }
    syncing.value = false
    finished()
  }

  /** On the user's wish. */
  async function start() {
    if (!online.value) return shell.toast('当前无可用网络')
    if (await agreesToStart()) await run()
  }

  /** Without a fitting network it waits for one, and asks only where the phone can't tell which one it has. */
  async function startByItself() {
    owed = !mayStartByItself()
    if (!owed || (isConnectionUnnamed() && await agreesToStart())) await run()
  }

  const startSoon = (delay = SETTLES) => void setTimeout(() => void startByItself(), delay)

  /** After a change of project: its data are missing, so that the user is asked, or told what they wait for. */
  const follow = () => void setTimeout(() => void (async () => {
    owed = true
    if (!online.value) return
    if (await agreesToStart()) await run()
    else shell.toast('连接WIFI后自动同步该项目')
  })(), SETTLES)

  const catchUp = () => { if (owed && mayStartByItself()) void run() }
  EventUtil.on(EventUtil.ENUMS.NET_CHANGE, catchUp)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.NET_CHANGE, catchUp))

  return { syncing, failed, percent, start, startSoon, follow }
}
