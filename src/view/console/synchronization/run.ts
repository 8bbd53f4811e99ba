import { computed, ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { askAboutMobileData } from '@/app/mobileData'
import { warnIfOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { deleteUnneededPhotos } from '@/native/photos/leftovers'
import { findSyncTroubles, withoutSolvedTroubles, type SyncTrouble } from '@/services/troubles'
import { failureReasonText } from '@/sync/reason'
import {
  createSyncSectionStates,
  type SyncSectionStates,
  sendRecordsDuringPictureDownload,
  type SyncStepFailure,
  runFullSynchronisation,
} from '@/sync/run'
import { readUnfinishedSyncSteps } from '@/sync/unfinished'
import { countUnsentRecords } from '@/sync/waiting'
import { logHandledError } from '@/utils'

const GO_ON = 1

/**
 * Whether a full synchronisation may start. On mobile data the user must agree, even if he allows it for small ones.
 */
async function mayStart(): Promise<boolean> {
  if (warnIfOffline()) return false
  const question = '移动网络下数据同步将会产生流量，是否确认继续！'
  const { NOW, CELLULAR } = EventUtil.NETWORK
  return NOW !== CELLULAR || (await askAboutMobileData(question, ['取消', '立即同步'], GO_ON)) === GO_ON
}

/** Sends records that were made after the synchronisation began, while its pictures download, which may take long. */
function useLateWork() {
  let sending: Promise<SyncStepFailure[] | null> | null = null
  return {
    send(states?: SyncSectionStates) {
      if (!states?.downloadPic.running || states.updata.running) return
      sending = countUnsentRecords().then((count) => (count ? sendRecordsDuringPictureDownload(states) : null))
    },
    /** Returns all failures. If `send` has sent records, its failures replace the earlier ones about records. */
    async failuresWith(failures: SyncStepFailure[]) {
      const late = await sending
      sending = null
      return late ? [...late, ...failures.filter(({ records }) => !records)] : failures
    },
  }
}

async function run(
  begin: () => Promise<SyncSectionStates>,
  late: ReturnType<typeof useLateWork>,
): Promise<SyncTrouble[]> {
  try {
    const failures = await late.failuresWith(await runFullSynchronisation(await begin()))
    // Makes room on the phone even after failures: a record may fail for weeks.
    await deleteUnneededPhotos().catch(logFailure)
    return await withoutSolvedTroubles(await findSyncTroubles(failures))
  } catch (error) {
    shell.toast('同步发生异常')
    logHandledError(error, '/console/synchronization', '1188')
    return [{ title: '同步发生异常', reason: failureReasonText(error) }]
  }
}

function tellUploaded() {
  NativeUtil.triggerIn('index', EventUtil.ENUMS.CHECK_UPLOADED)
  NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
}

/**
 * Runs a full synchronisation and holds its progress. At the end calls `ended` with whether everything has succeeded.
 */
export function useFullSynchronisation(ended: (isComplete: boolean) => Promise<void>) {
  const states = ref<SyncSectionStates>()
  const troubles = ref<SyncTrouble[]>([])
  const synching = ref(false)
  const hasFailed = ref(false)
  const sections = computed(() => Object.values(states.value ?? {}))
  const late = useLateWork()
  let asking = false

  /** The number of unsent records. */
  const waiting = ref(0)
  const isSending = computed(() => states.value?.updata.running ?? false)

  watch(isSending, (running) => {
    if (!running) tellUploaded()
  })
  watch(
    [troubles, isSending],
    () => {
      countUnsentRecords()
        .then((count) => {
          waiting.value = count
        })
        .catch(logFailure)
    },
    { immediate: true },
  )

  async function begin() {
    states.value = await createSyncSectionStates()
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
    const empty = await createSyncSectionStates()
    states.value ??= empty
    const earlier = await findSyncTroubles(await readUnfinishedSyncSteps())
    if (!synching.value && !hasFailed.value) troubles.value = earlier
  }
  void showEarlier()
  shell.views.current().on('show', () => late.send(states.value))

  return { sections, troubles, waiting, synching, hasFailed, synchronizationStart }
}
