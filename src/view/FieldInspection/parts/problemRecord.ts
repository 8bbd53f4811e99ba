import { computed } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline, useOnline } from '@/app/online'
import { refusalOf } from '@/app/request'
import { historyOf, onceLoaded, useDetail } from '@/components/detail'
import { failureText, unlessRefused } from '@/components/failure'
import { DELETED } from '@/components/recordForm'
import { ENUMS } from '@/config/enums'
import { isLossConfirmed } from '@/native/confirming'
import {
  happeningOf,
  type LocalStep,
  PROBLEM_STATUS,
  type ProblemRecord,
  ProblemRecordService,
  ProblemTrackingService,
  type ShownProblem,
  PROBLEM_TYPE,
} from '@/services/checkProblems'
import { seenOf } from '@/sync/seen'
import { problemActions, REFRESH_DATE_KEY } from './problemActions'

const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS
const names = { key: 'ProblemTrackingID', kind: 'ProblemTrackingType', kinds: ENUMS.CHECK_PROBLEM_RECORD_STATUS }

/** Whoever is liable for the batch of a special inspection may assign its problems. */
async function liableFor({ Status, ProblemType, CheckBatchID }: ShownProblem): Promise<string | null> {
  if (Status !== PROBLEM_STATUS.UNASSIGNED || ProblemType !== PROBLEM_TYPE.SPECIAL || !CheckBatchID) return null
  return (await ProblemRecordService.InspectionBatchGetSingle(CheckBatchID)).PersonLiableID ?? null
}

/** The record stands without it, but then nobody's rights are known for sure. */
function noteUnknown(error: unknown): undefined {
  const message = failureText(unlessRefused('获取数据失败'), error)
  if (message) shell.toast(message)
  logFailure(error)
}

/** The server's, or the phone's copy without a network and where no answer comes; without one it goes on with what it has shown. */
async function findRecord(CheckProblemID: string, shown?: ProblemRecord) {
  const answered = isOffline()
    ? null
    : await ProblemRecordService.GetSingleCheckProblem(CheckProblemID).catch((error: unknown) => {
        if (refusalOf(error)) throw error
        return null
      })
  const record =
    answered ??
    (await ProblemRecordService.storedRecord(CheckProblemID)) ??
    (shown && (await ProblemRecordService.continued(shown)))
  if (!record) throw new Error('no answer, and no copy on the phone')
  return { ...record, isAnswered: answered !== null }
}

async function load(CheckProblemID: string, shown?: ProblemRecord) {
  const { problem, steps, isAnswered } = await findRecord(CheckProblemID, shown)
  const unsent = await ProblemTrackingService.unsentSteps(CheckProblemID)
  const liableId = isAnswered ? await liableFor(problem).catch(noteUnknown) : null
  const seen = seenOf(steps.map((step) => happeningOf(step)))
  return { problem, steps, history: historyOf(steps, unsent, names), seen, liableId, isAnswered }
}

/** A problem's record, and what its user may do to it now. */
export function useProblemRecord(CheckProblemID: string) {
  const online = useOnline()
  let shown: Awaited<ReturnType<typeof load>> | undefined
  const detail = useDetail({
    load: async () => (shown = await load(CheckProblemID, shown)),
    reloadOn: [REFRESH_DATE_KEY, REFRESH_LIST],
    waiting: '',
    answer: ({ problem }) => problem,
    name: { CheckProblemID },
  })

  useEvent(DELETED, () => {
    detail.changed()
    EventUtil.trigger(BACK_BUTTON)
  })
  // Somebody may have opened the same problem twice, from two messages: the other page stays.
  useEvent(BACK_BUTTON, (event) => event.replaceDefault(() => shell.views.current().close()))

  const actions = computed(() => {
    if (!detail.data || detail.data.liableId === undefined) return []
    const { problem, seen, isAnswered, liableId } = detail.data
    return onceLoaded(detail, problemActions(problem, seen, online.value && isAnswered, liableId))
  })

  async function removeRefused(step: LocalStep) {
    if (!(await isLossConfirmed('提示', '文字和照片将从手机上删除，是否继续？', '删除'))) return
    await ProblemTrackingService.deleteRefusedStep(step)
    detail.reload()
  }

  return { detail, actions, removeRefused }
}
