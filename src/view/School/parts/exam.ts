import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isOffline } from '@/app/online'
import { textUnlessRefused } from '@/components/failure'
import { useRecordSending } from '@/components/form/sending'
import { useLoader } from '@/components/list'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  type ExamAnswer,
  ExamAccountAnswerCheckIsShowAnalysis,
  ExamAccountAnswerCreate,
  ExamAccountAnswerGetQuestionAnalysis,
  ExamAccountAnswerUpdate,
  ExamGetPaperInfo,
  deleteSavedExamAnswers,
  hasScoredOtherAnswers,
  isQuestionAnswered,
  isRequiredAnswerMissing,
  saveExamAnswer,
  type PaperWithAnswers,
  type Question,
  QUESTION_TYPE,
  type ExamResult,
  SUBMISSION_METHOD,
  type SubmissionMethod,
} from '@/services/school'
import { isTrueFlag } from '@/utils/flags'
import { useExamCountdown } from './countdown'

export type ExamState = 'loading' | 'start' | 'paper' | 'result' | 'ended'

/**
 * One attempt at an exam, from the start screen to the analysis of the answers. The phone saves every answer until all
 * have been submitted.
 */
export function useExamAttempt(id: string, tellOpener = () => {}) {
  const state = ref<ExamState>('loading')
  const paper = ref<PaperWithAnswers>()
  const result = shallowRef<ExamResult | null>(null)
  const { busy, run, send, reloadOpenerOnLeave } = useRecordSending({ done: tellOpener, leavesWithoutAsking: true })
  /** The time is over: the user can't change his answers any more, even if they haven't reached the server yet. */
  const isClosed = ref(false)
  const countdown = useExamCountdown(() => {
    isClosed.value = true
    // The user's own submission is still running. If it fails, the next call, a second later, submits the answers.
    if (busy.value) return
    countdown.stop()
    void submitLate()
  })

  async function showAnalysis() {
    result.value = await runWithWaitingLayer(() => ExamAccountAnswerGetQuestionAnalysis(id), '正在获取答题解析...')
    state.value = 'result'
  }

  const opening = useLoader({
    failure: textUnlessRefused('获取数据失败'),
    async load() {
      if (isTrueFlag(await ExamAccountAnswerCheckIsShowAnalysis(id))) {
        await showAnalysis()
        deleteSavedExamAnswers(id)
      } else {
        paper.value = await runWithWaitingLayer(() => ExamGetPaperInfo(id), '正在获取试卷...')
        state.value = 'start'
      }
      return true
    },
  })

  /** Submits the answers. Returns whether the server has accepted them. */
  async function submit(method: SubmissionMethod): Promise<boolean> {
    let hasArrived = false
    await run(async () => {
      result.value = await send(
        (_tell, saveLocalTime) => ExamAccountAnswerUpdate(paper.value!, method, saveLocalTime),
        '正在提交答题...',
      )
      hasArrived = true
      reloadOpenerOnLeave()
      countdown.stop()
      deleteSavedExamAnswers(id)
      if (result.value && hasScoredOtherAnswers(paper.value!, result.value))
        shell.toast('之前提交的答卷已计分，本次修改未保存')
    }, textUnlessRefused('提交失败'))
    return hasArrived
  }

  async function submitLate() {
    if (await submit(SUBMISSION_METHOD.AUTOMATIC)) state.value = 'ended'
  }
  const submitOnceConnected = () => {
    if (isClosed.value && !countdown.left.value && state.value === 'paper' && !isOffline()) void submitLate()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, submitOnceConnected)

  async function start() {
    let left: number | null | undefined
    await run(async () => {
      left = await ExamAccountAnswerCreate(paper.value!.Exam)
    }, textUnlessRefused('请求答题失败'))
    if (left === undefined) return
    if (left === null || left >= 1) {
      state.value = 'paper'
      if (left) countdown.start(left)
      return
    }
    shell.toast('已超过答题时间')
    // Submits the answers that the phone has saved: the user gave them in time.
    if (paper.value!.questions.some(isQuestionAnswered) && !(await submit(SUBMISSION_METHOD.AUTOMATIC))) return
    await run(showAnalysis, textUnlessRefused('获取数据失败'))
  }

  return {
    state,
    paper,
    result,
    busy,
    isClosed,
    opening,
    start,
    left: computed(() => countdown.left.value),
    answer(question: Question, answer: ExamAnswer) {
      // Answers that are being sent can't be changed any more.
      if (busy.value || isClosed.value) return
      if (question.Question.Type === QUESTION_TYPE.SEVERAL) question.CheckboxValue = answer as string[]
      else question.RadioValue = answer as string
      saveExamAnswer(id, question.Question.QuestionID, answer)
    },
    async submitByHand() {
      const open = isClosed.value ? undefined : paper.value!.questions.find(isRequiredAnswerMissing)
      if (open) return shell.toast(`${open.Question.Title} \n为必答题目`)
      if (!(await submit(SUBMISSION_METHOD.BY_HAND))) return
      state.value = result.value ? 'result' : 'ended'
      if (!result.value) await run(showAnalysis, textUnlessRefused('获取数据失败'))
    },
  }
}
