import { computed } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline, useOnline, useReconnection } from '@/app/online'
import { refusalOf } from '@/app/request'
import { buildRecordHistory, blockActionsAfterFailedReload, useRecordDetail } from '@/components/detail'
import { failureText, textUnlessRefused } from '@/components/failure'
import { RECORD_DELETED_EVENT } from '@/components/recordForm'
import { ENUMS } from '@/config/enums'
import { askToConfirmLoss } from '@/native/confirming'
import {
  eventOfProblemStep,
  type LocalProblemStep,
  PROBLEM_STATUS,
  type ProblemRecord,
  ProblemRecordService,
  ProblemTrackingService,
  type ShownProblem,
  PROBLEM_TYPE,
} from '@/services/checkProblems'
import { lastSeenEventId } from '@/sync/seen'
import { allowedProblemActions, REFRESH_DATE_KEY } from './problemActions'

const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS
const names = { key: 'ProblemTrackingID', kind: 'ProblemTrackingType', kinds: ENUMS.CHECK_PROBLEM_RECORD_STATUS }

/**
 * Returns the id of the person who may assign an unassigned problem of a special inspection; null for other problems.
 */
async function liableFor({ Status, ProblemType, CheckBatchID }: ShownProblem): Promise<string | null> {
  if (Status !== PROBLEM_STATUS.UNASSIGNED || ProblemType !== PROBLEM_TYPE.SPECIAL || !CheckBatchID) return null
  return (await ProblemRecordService.InspectionBatchGetSingle(CheckBatchID)).PersonLiableID ?? null
}

/**
 * Logs that the liable person can't be loaded, and tells the user. Returns undefined: the record then appears without
 * actions, since the user's rights are unknown.
 */
function reportUnknownLiable(error: unknown): undefined {
  const message = failureText(textUnlessRefused('获取数据失败'), error)
  if (message) shell.toast(message)
  logFailure(error)
}

/**
 * Reads the record from the server. Offline or without a response it uses the phone's copy, or else the record shown
 * before.
 */
async function findRecord(CheckProblemID: string, shown?: ProblemRecord) {
  const answered = isOffline()
    ? null
    : await ProblemRecordService.GetSingleCheckProblem(CheckProblemID).catch((error: unknown) => {
        if (refusalOf(error)) throw error
        return null
      })
  const record =
    answered ??
    (await ProblemRecordService.readStoredRecord(CheckProblemID)) ??
    (shown && (await ProblemRecordService.withPresentStatus(shown)))
  if (!record) throw new Error('no answer, and no copy on the phone')
  return { ...record, isAnswered: answered !== null }
}

async function load(CheckProblemID: string, shown?: ProblemRecord) {
  const { problem, steps, isAnswered } = await findRecord(CheckProblemID, shown)
  const unsent = await ProblemTrackingService.unsentSteps(CheckProblemID)
  const liableId = isAnswered ? await liableFor(problem).catch(reportUnknownLiable) : null
  const seen = lastSeenEventId(steps.map((step) => eventOfProblemStep(step)))
  return { problem, steps, history: buildRecordHistory(steps, unsent, names), seen, liableId, isAnswered }
}

/** Loads the record of a problem, and finds the actions that the user can take. */
export function useProblemRecord(CheckProblemID: string) {
  const online = useOnline()
  let shown: Awaited<ReturnType<typeof load>> | undefined
  const detail = useRecordDetail({
    id: CheckProblemID,
    load: async () => (shown = await load(CheckProblemID, shown)),
    reloadOn: [REFRESH_DATE_KEY, REFRESH_LIST],
    waiting: '',
    dataForOpener: ({ problem }) => problem,
    recordKey: { CheckProblemID },
  })

  useReconnection(() => {
    if (detail.data?.isAnswered === false) detail.retry()
  })

  useEvent(RECORD_DELETED_EVENT, () => {
    detail.noteChange()
    EventUtil.trigger(BACK_BUTTON)
  })
  // Closes only this page. By default, going back also closes other pages with the same address.
  useEvent(BACK_BUTTON, (event) => event.replaceDefault(() => shell.views.current().close()))

  const actions = computed(() => {
    if (!detail.data || detail.data.liableId === undefined) return []
    const { problem, seen, isAnswered, liableId } = detail.data
    return blockActionsAfterFailedReload(
      detail,
      allowedProblemActions(problem, seen, online.value && isAnswered, liableId),
    )
  })

  async function removeRefused(step: LocalProblemStep) {
    if (!(await askToConfirmLoss('提示', '文字和照片将从手机上删除，是否继续？', '删除'))) return
    await ProblemTrackingService.deleteRefusedStep(step)
    detail.reload()
  }

  return { detail, actions, removeRefused }
}
