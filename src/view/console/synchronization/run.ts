import { computed, ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { askAboutData } from '@/app/mobileData'
import { tellOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { clearCameraPhotos } from '@/native/photos/leftovers'
import { findTroubles, stillThere, type Trouble } from '@/services/troubles'
import { reasonOf } from '@/sync/reason'
import { emptyStates, type SectionStates, sendMeanwhile, type StepFailure, synchronise } from '@/sync/run'
import { unfinishedSteps } from '@/sync/unfinished'
import { countWaiting } from '@/sync/waiting'
import { Utils } from '@/utils'

const GO_ON = 1

/** Off Wi-Fi a full synchronisation is worth a question, whatever the user has set for the small ones. */
async function mayStart(): Promise<boolean> {
  if (tellOffline()) return false
  const question = '移动网络下数据同步将会产生流量，是否确认继续！'
  const { NOW, CELLULAR } = EventUtil.NETWORK
  return NOW !== CELLULAR || (await askAboutData(question, ['取消', '立即同步'], GO_ON)) === GO_ON
}

/** What has come to wait since the run began goes up beside its pictures, which may take long. */
function useLateWork() {
  let sending: Promise<StepFailure[] | null> | null = null
  return {
    send(states?: SectionStates) {
      if (!states?.downloadPic.running || states.updata.running) return
      sending = countWaiting().then((count) => (count ? sendMeanwhile(states) : null))
    },
    /** What has failed in all: a record that went up later has not. */
    async failuresWith(failures: StepFailure[]) {
      const late = await sending
      sending = null
      return late ? [...late, ...failures.filter(({ records }) => !records)] : failures
    },
  }
}

async function run(begin: () => Promise<SectionStates>, late: ReturnType<typeof useLateWork>): Promise<Trouble[]> {
  try {
    const failures = await late.failuresWith(await synchronise(await begin()))
    // Nobody works on a form: what was sent makes room, also where one record can't go up for weeks.
    await clearCameraPhotos().catch(logFailure)
    return await stillThere(await findTroubles(failures))
  } catch (error) {
    shell.toast('同步发生异常')
    Utils.showErrorTips(error, '/console/synchronization', '1188')
    return [{ title: '同步发生异常', reason: reasonOf(error) }]
  }
}

function tellUploaded() {
  NativeUtil.triggerIn('index', EventUtil.ENUMS.CHECK_UPLOADED)
  NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
}

/** A full synchronisation and how far it is. `ended` hears when it is over, and whether everything was done. */
export function useSynchronisation(ended: (isComplete: boolean) => Promise<void>) {
  const states = ref<SectionStates>()
  const troubles = ref<Trouble[]>([])
  const synching = ref(false)
  const hasFailed = ref(false)
  const sections = computed(() => Object.values(states.value ?? {}))
  const late = useLateWork()
  let asking = false

  /** Records that haven't gone up yet. */
  const waiting = ref(0)
  const isSending = computed(() => states.value?.updata.running ?? false)

  watch(isSending, (running) => {
    if (!running) tellUploaded()
  })
  watch(
    [troubles, isSending],
    () => {
      countWaiting()
        .then((count) => {
          waiting.value = count
        })
        .catch(logFailure)
    },
    { immediate: true },
  )

  async function begin() {
    states.value = await emptyStates()
    return states.value
  }

  async function synchronizationStart() {
    if (asking || synching.value) return
    asking = true
    const agreed = await mayStart()
    asking = false
    if (!agreed) return
    synching.value = true
    hasFailed.value = false
    troubles.value = []
    troubles.value = await run(begin, late)
    synching.value = false
    hasFailed.value = troubles.value.length > 0
    NativeUtil.triggerIn('needHandle', EventUtil.ENUMS.REFRESH_LIST)
    await ended(!hasFailed.value)
  }

  async function showEarlier() {
    const empty = await emptyStates()
    states.value ??= empty
    const earlier = await findTroubles(await unfinishedSteps())
    if (!synching.value && !hasFailed.value) troubles.value = earlier
  }
  void showEarlier()
  shell.views.current().on('show', () => late.send(states.value))

  return { sections, troubles, waiting, synching, hasFailed, synchronizationStart }
}
