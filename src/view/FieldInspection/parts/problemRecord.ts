import { computed, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { useOnline } from '@/app/online'
import { useDetail } from '@/components/detail'
import { NativeUI } from '@/native/ui'
import {
  PROBLEM_STATUS, ProblemRecordService, ProblemTrackingService, type ShownProblem, type UnsentStep,
} from '@/services/checkProblems'
import { problemActions, REFRESH_DATE_KEY } from './problemActions'
import { problemHistory } from './problemHistory'
import { findRecord, type FoundRecord } from './recordSource'
import { DELETED } from './steps'

const SPECIAL_INSPECTION = 2
const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS

/** Whoever is liable for the batch of a special inspection may assign its problems. */
async function liableFor({ Status, ProblemType, CheckBatchID }: ShownProblem): Promise<string | null | undefined> {
  if (Status !== PROBLEM_STATUS.UNASSIGNED || ProblemType !== SPECIAL_INSPECTION || !CheckBatchID) return null
  return (await ProblemRecordService.InspectionBatchGetSingle(CheckBatchID)).PersonLiableID
}

async function shownRecord({ problem, steps, isAnswered }: FoundRecord) {
  const unsent = await ProblemTrackingService.unsentSteps(problem.CheckProblemID)
  // Everybody else's actions don't hang on this answer.
  const liableId = isAnswered ? await liableFor(problem).catch(() => null) : null
  return { problem, history: problemHistory(steps, unsent), liableId, isAnswered }
}

/** Loads the record; a server that was slow is heard all the same, and a lost network takes nothing out of sight. */
function recordLoader(CheckProblemID: string, reload: () => void) {
  let late: FoundRecord | null = null
  let shown: FoundRecord | undefined
  let newest = 0

  return async () => {
    const turn = ++newest
    shown = late ?? await findRecord(CheckProblemID, (answer) => {
      if (turn !== newest) return
      late = answer
      reload()
    }, shown)
    late = null
    return shownRecord(shown)
  }
}

/** A problem's record, and what its user may do to it now. */
export function useProblemRecord(CheckProblemID: string) {
  const online = useOnline()
  const detail = useDetail({
    load: recordLoader(CheckProblemID, () => detail.reload()),
    reloadOn: [REFRESH_DATE_KEY, REFRESH_LIST],
    answer: ({ problem }) => problem,
  })
  watch(online, detail.reload)

  EventUtil.on(DELETED, () => {
    detail.changed()
    EventUtil.trigger(BACK_BUTTON)
  })

  const actions = computed(() => {
    if (!detail.data) return []
    const { problem, isAnswered, liableId } = detail.data
    return problemActions(problem, online.value && isAnswered, liableId)
  })

  async function removeRefused(step: UnsentStep) {
    if (await NativeUI.showDialog('提示', '文字和照片将从手机上删除，是否继续？', ['取消', '删除']) !== 1) return
    await ProblemTrackingService.deleteRefusedStep(step)
    detail.reload()
  }

  return { detail, actions, removeRefused }
}
