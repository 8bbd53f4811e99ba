import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isOffline } from '@/app/online'
import { unlessRefused } from '@/components/failure'
import { useSending } from '@/components/form/sending'
import { useLoader } from '@/components/list'
import { whileWaiting } from '@/native/waiting'
import {
  type Answer,
  ExamAccountAnswerCheckIsShowAnalysis,
  ExamAccountAnswerCreate,
  ExamAccountAnswerGetQuestionAnalysis,
  ExamAccountAnswerUpdate,
  ExamGetPaperInfo,
  forgetAnswers,
  hasCountedOthers,
  isAnswered,
  isMissing,
  keepAnswer,
  type Paper,
  type Question,
  QUESTION_TYPE,
  type Result,
  SUBMISSION,
  type Submission,
} from '@/services/school'
import { isSet } from '@/utils/flags'
import { useCountdown } from './countdown'

export type ExamState = 'loading' | 'start' | 'paper' | 'result' | 'ended'

/** One attempt at an exam, from the start screen to its analysis. The phone keeps every answer until it has arrived. */
export function useExam(id: string, tellOpener = () => {}) {
  const state = ref<ExamState>('loading')
  const paper = ref<Paper>()
  const result = shallowRef<Result | null>(null)
  const { busy, run, send, noteNews } = useSending({ done: tellOpener, free: true })
  /** The time is over: nothing that was answered can be changed any more, whether or not it has arrived. */
  const isClosed = ref(false)
  const countdown = useCountdown(() => {
    isClosed.value = true
    // A submission by hand is on its way; should it fail, the time is still over.
    if (busy.value) return
    countdown.stop()
    void submitLate()
  })

  async function showAnalysis() {
    result.value = await whileWaiting(() => ExamAccountAnswerGetQuestionAnalysis(id), '正在获取答题解析...')
    state.value = 'result'
  }

  const opening = useLoader({
    failure: unlessRefused('获取数据失败'),
    async load() {
      if (isSet(await ExamAccountAnswerCheckIsShowAnalysis(id))) {
        await showAnalysis()
        forgetAnswers(id)
      } else {
        paper.value = await whileWaiting(() => ExamGetPaperInfo(id), '正在获取试卷...')
        state.value = 'start'
      }
      return true
    },
  })

  /** False when the answers didn't arrive. */
  async function submit(method: Submission): Promise<boolean> {
    let hasArrived = false
    await run(async () => {
      result.value = await send(() => ExamAccountAnswerUpdate(paper.value!, method), '正在提交答题...')
      hasArrived = true
      noteNews()
      countdown.stop()
      forgetAnswers(id)
      if (result.value && hasCountedOthers(paper.value!, result.value))
        shell.toast('之前提交的答卷已计分，本次修改未保存')
    }, unlessRefused('提交失败'))
    return hasArrived
  }

  async function submitLate() {
    if (await submit(SUBMISSION.AUTOMATIC)) state.value = 'ended'
  }
  const submitOnceConnected = () => {
    if (isClosed.value && !countdown.left.value && state.value === 'paper' && !isOffline()) void submitLate()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, submitOnceConnected)

  async function start() {
    let left: number | null | undefined
    await run(async () => {
      left = await ExamAccountAnswerCreate(paper.value!.Exam)
    }, unlessRefused('请求答题失败'))
    if (left === undefined) return
    if (left === null || left >= 1) {
      state.value = 'paper'
      if (left) countdown.start(left)
      return
    }
    shell.toast('已超过答题时间')
    // The phone still has what was answered in time.
    if (paper.value!.questions.some(isAnswered) && !(await submit(SUBMISSION.AUTOMATIC))) return
    await run(showAnalysis, unlessRefused('获取数据失败'))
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
    answer(question: Question, answer: Answer) {
      // What is on its way can't be changed any more.
      if (busy.value || isClosed.value) return
      if (question.Question.Type === QUESTION_TYPE.SEVERAL) question.CheckboxValue = answer as string[]
      else question.RadioValue = answer as string
      keepAnswer(id, question.Question.QuestionID, answer)
    },
    async submitByHand() {
      const open = isClosed.value ? undefined : paper.value!.questions.find(isMissing)
      if (open) return shell.toast(`${open.Question.Title} \n为必答题目`)
      if (!(await submit(SUBMISSION.BY_HAND))) return
      state.value = result.value ? 'result' : 'ended'
      if (!result.value) await run(showAnalysis, unlessRefused('获取数据失败'))
    },
  }
}
