import { computed, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { useOnline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { type HistoryEntry, useDetail } from '@/components/detail'
import { ENUMS } from '@/config/enums'
import { NativeUI } from '@/native/ui'
import {
  PROBLEM_STATUS, type ProblemRecord, ProblemRecordService, ProblemTrackingService, type ShownProblem, type ShownStep,
  type UnsentStep,
} from '@/services/checkProblems'
import { problemActions, REFRESH_DATE_KEY } from './problemActions'
import { DELETED } from './stepForm'

const SPECIAL_INSPECTION = 2
const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS

const kindOf = (kind: number) => ENUMS.CHECK_PROBLEM_RECORD_STATUS[kind]

interface ShownEntry extends HistoryEntry {
  /** A step that the server turned down: its author may delete it. */
  refused?: UnsentStep
}

const sentEntry = (step: ShownStep): ShownEntry => ({
  id: step.ProblemTrackingID, kind: kindOf(step.ProblemTrackingType), author: step.CreaterName,
  firm: step.CompanyLevelOrgName, time: step.CreateTime, text: step.Content,
  pictures: step.imgs.map(({ thumb, FileUrl }) => ({ thumbnail: thumb, path: FileUrl })),
})

const unsentEntry = (step: UnsentStep): ShownEntry => ({
  id: step.saveLocalTime, kind: kindOf(step.ProblemTrackingType), author: signedInUser()?.UserName,
  text: step.Content, pictures: step.pics,
  unsent: step.refusal === undefined ? '等待上传，其他人还看不到' : `未被接受：${step.refusal}`,
  refused: step.refusal === undefined ? undefined : step,
})

/** Whoever is liable for the batch of a special inspection may assign its problems. */
async function liableFor({ Status, ProblemType, CheckBatchID }: ShownProblem): Promise<string | null | undefined> {
  if (Status !== PROBLEM_STATUS.UNASSIGNED || ProblemType !== SPECIAL_INSPECTION || !CheckBatchID) return null
  return (await ProblemRecordService.InspectionBatchGetSingle(CheckBatchID)).PersonLiableID
}

/** A problem's record: the server's, or the phone's own copy while the server can't be reached. */
export function useProblemRecord(CheckProblemID: string) {
  const online = useOnline()

  async function askServer(): Promise<ProblemRecord | null> {
    if (!online.value) return null
    return ProblemRecordService.GetSingleCheckProblem(CheckProblemID).catch((error: unknown) => {
      if (refusalOf(error)) throw error
      return null
    })
  }

  async function load() {
    const answered = await askServer()
    const record = answered ?? await ProblemRecordService.storedRecord(CheckProblemID)
    if (!record) throw new Error(`no record of ${CheckProblemID}`)
    const { problem, steps } = record
    const unsent = await ProblemTrackingService.unsentSteps(CheckProblemID)
    // Everybody else's actions don't hang on this answer.
    const liableId = answered && await liableFor(problem).catch(() => null)
    return { problem, history: [...steps.map(sentEntry), ...unsent.map(unsentEntry)], liableId, isAnswered: !!answered }
  }

  const detail = useDetail({ load, reloadOn: [REFRESH_DATE_KEY, REFRESH_LIST], answer: ({ problem }) => problem })
  watch(online, detail.reload)
  EventUtil.on(DELETED, () => {
    detail.changed()
    EventUtil.trigger(BACK_BUTTON)
  })

  const actions = computed(() => {
    const { problem, isAnswered, liableId } = detail.data ?? {}
    return problem ? problemActions(problem, online.value && isAnswered!, liableId) : []
  })

  async function removeRefused(step: UnsentStep) {
    if (await NativeUI.showDialog('提示', '文字和照片将从手机上删除，是否继续？', ['取消', '删除']) !== 1) return
    await ProblemTrackingService.deleteRefusedStep(step)
    detail.reload()
  }

  return { detail, actions, removeRefused }
}
