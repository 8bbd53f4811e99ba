/*
 * Runs an exam attempt from opening to submission with fake timers, a simulated phone and a fake
 * server. Each test opens an attempt, starts it, answers, and lets time pass or submits by hand.
 * The functions in `server` are looked up at each request, so a test can replace a response
 * halfway; `beforeEach` restores them. The tests then compare the state, the recorded submissions,
 * the saved answers and the toasts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import type { RequestFields, ResponseObject } from '@/app/request'
import * as requests from '@/app/request'
import { saveExamAnswer, readSavedExamAnswers } from '@/services/school'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { minutesAndSecondsText } from './countdown'
import { useExamAttempt } from './exam'

// Replaces only `post`; the module's other exports stay real.
vi.mock('@/app/request', async (original) => ({ ...(await original<typeof requests>()), post: vi.fn() }))

const question = (QuestionID: string, IsMustAnswer: boolean, Type = 1) => ({
  Question: { QuestionID, Title: `Q${QuestionID}`, Type, ImgUrl: '', IsMustAnswer },
  OptionList: [{ QuestionOptionID: 'a', Content: '', ImgUrl: '' }],
})
const result = { ActualScore: 10, AnswerList: [] }

let scope: EffectScope
/** The requests that the server has received. `server` holds its responses, by action. */
let asked: [key: string, fields?: RequestFields][]
let server: Record<string, () => Partial<ResponseObject> | Promise<Partial<ResponseObject>>>

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2026-03-01T12:00:00+08:00')
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
  asked = []
  server = {
    ExamAccountAnswerCheckIsShowAnalysis: () => ({ PostContent: false }),
    // The limit is 135 minutes. The third question is required, too, but has type 4: tests that
    // answer only the first two can still submit, so it must not block them.
    ExamGetPaperInfo: () => ({
      PostContent: {
        Exam: { ExamID: 'x', ExamName: '考试', ExamLimitTime: 135 },
        GroupList: [
          { Group: {}, QuestionList: [question('1', true), question('2', true), question('of a new type', true, 4)] },
        ],
      },
    }),
    // The server's clock is an hour behind the phone's.
    ExamAccountAnswerCreate: () => ({
      PostContent: { BeginTime: '2026-03-01 10:58:25' },
      Callback: '2026-03-01 11:00:00',
    }),
    ExamAccountAnswerUpdate: () => ({ PostContent: result }),
    ExamAccountAnswerGetQuestionAnalysis: () => ({ PostContent: result }),
  }
  // Records the request before the server responds, so that failed submissions are counted as
  // well.
  vi.mocked(requests.post).mockImplementation(async (key, fields) => {
    asked.push([key, fields])
    return (await server[key]!()) as never
  })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/**
 * Shared by all tests, so `open` clears its calls.
 */
const tellOpener = vi.fn()
/** Presses the back key and returns whether the page behind was told to reload. */
function isTold() {
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  return tellOpener.mock.calls.length === 1
}

/**
 * The attempt is created in `scope`, so that `afterEach` can end its effects. Advancing by 0 ms
 * lets the requests made on opening finish without moving the clock.
 */
async function open() {
  tellOpener.mockClear()
  const exam = scope.run(() => useExamAttempt('x', tellOpener))!
  await vi.advanceTimersByTimeAsync(0)
  return exam
}
/**
 * How each submission came about, in order: 1 is by hand, 2 is automatic when the time is over.
 */
const submissions = () =>
  asked.filter(([key]) => key === 'ExamAccountAnswerUpdate').map(([, fields]) => fields!.Callback)

it("the time left follows the server's clock, and at its end the answers are submitted without showing a score", async () => {
  const exam = await open()
  // Two starts at once, as from a double tap, must create only one attempt on the server.
  await Promise.all([exam.start(), exam.start()])
  // Between `BeginTime` and `Callback`, both by the server's clock, 95 seconds have passed: 135:00
  // less 1:35 is 133:25.
  expect([
    minutesAndSecondsText(exam.left.value),
    asked.filter(([key]) => key === 'ExamAccountAnswerCreate').length,
  ]).toEqual(['133:25', 1])
  await vi.advanceTimersByTimeAsync(5000)
  // The phone sleeps for 133 minutes, in which no timer runs.
  vi.setSystemTime(Date.now() + 133 * 60_000)
  await vi.advanceTimersByTimeAsync(1000)
  // Of 8005 seconds, 5 + 7980 + 1 have passed, which leaves 19. Counting timer ticks would miss
  // the sleep.
  expect(minutesAndSecondsText(exam.left.value)).toBe('00:19')
  exam.answer(exam.paper.value!.questions[0]!, 'a')
  // One second is left after this, so nothing may be submitted yet.
  await vi.advanceTimersByTimeAsync(18_000)
  expect([exam.state.value, submissions()]).toEqual(['paper', []])
  // The time ends after the first of these ten seconds. The others must not cause a second
  // submission.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([exam.state.value, submissions(), readSavedExamAnswers('x')]).toEqual(['ended', [2], {}])
})

it('submitting names the first unanswered required question, and a failed attempt keeps the answers', async () => {
  const exam = await open()
  await exam.start()
  const [first, second] = exam.paper.value!.questions
  exam.answer(first!, 'a')
  // The second question is still open, so the user gets a toast and no request is sent.
  await exam.submitByHand()
  expect([memoryPhone.toasts, submissions()]).toEqual([['Q2 \n为必答题目'], []])
  exam.answer(second!, 'a')
  server.ExamAccountAnswerUpdate = () => Promise.reject(new Error('Network Error'))
  await exam.submitByHand()
  expect([exam.state.value, readSavedExamAnswers('x'), memoryPhone.toasts.at(-1)]).toEqual([
    'paper',
    { 1: 'a', 2: 'a' },
    '提交失败',
  ])
  // The exam's time runs out before the user tries again.
  await vi.advanceTimersByTimeAsync(134 * 60_000)
  // The clock has been at 0 for about 35 seconds, yet there was only one automatic attempt after
  // the one by hand. The failure leaves the paper open, so the user can try again.
  expect([exam.state.value, exam.left.value, submissions()]).toEqual(['paper', 0, [1, 2]])
  // Once the time is over, answers can't be changed any more, even though the paper is still
  // shown.
  exam.answer(second!, 'b')
  expect(second!.RadioValue).toBe('a')
  server.ExamAccountAnswerUpdate = () => ({ PostContent: result })
  await exam.submitByHand()
  expect([exam.state.value, isTold()]).toEqual(['result', true])
})

it.each([
  ['the same answers', 'a', []],
  ['other answers', 'b', ['之前提交的答卷已计分，本次修改未保存']],
])(
  'after submitting, a message appears only if the server has scored other answers: it has scored %s',
  async (_, counted, told) => {
    // The server's view of the answers: `IsAnswer` marks the option it has scored. Only the first
    // question differs between the cases.
    const answered = ['1', '2'].map((id) => ({
      Question: { ExamAccountAnswerQuestionID: id, ImgUrl: '' },
      OptionList: [{ QuestionOptionID: id === '1' ? counted : 'a', ImgUrl: '', IsAnswer: true }],
    }))
    server.ExamAccountAnswerUpdate = () => ({ PostContent: { ...result, AnswerList: answered } })
    const exam = await open()
    await exam.start()
    for (const question of exam.paper.value!.questions.slice(0, 2)) exam.answer(question, 'a')
    await exam.submitByHand()
    expect([exam.state.value, memoryPhone.toasts]).toEqual(['result', told])
  },
)

it.each<[string, (exam: ReturnType<typeof useExamAttempt>) => unknown, number]>([
  ['automatically when the network returns', () => EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE), 2],
  ['by the button, even if required ones are missing', (exam) => exam.submitByHand(), 1],
])('if the time runs out without a network, the answers are submitted %s', async (_, act, method) => {
  const exam = await open()
  await exam.start()
  exam.answer(exam.paper.value!.questions[0]!, 'a')
  // Kept so that the submission works again after the time has run out on a failing connection.
  const { ExamAccountAnswerUpdate } = server
  server.ExamAccountAnswerUpdate = () => Promise.reject(new Error('Network Error'))
  await vi.advanceTimersByTimeAsync(134 * 60_000)
  server.ExamAccountAnswerUpdate = ExamAccountAnswerUpdate!
  await act(exam)
  // Triggering an event returns no promise to wait for, so this lets the submission finish.
  await vi.advanceTimersByTimeAsync(0)
  // The first 2 is the failed automatic attempt. The saved answers are erased only by the attempt
  // that succeeds.
  expect([submissions(), readSavedExamAnswers('x')]).toEqual([[2, method], {}])
})

it.each([
  ['the analysis', true, 'result'],
  ['that the exam is over', false, 'ended'],
])(
  'an exam that the server accepts without a result counts as submitted, and the page shows %s',
  async (_, isAnalysed, state) => {
    // Without a result in the response, the page depends on the separate request for the analysis.
    // If that fails, too, the exam still counts as submitted: the answers are erased and the
    // opener is told.
    server.ExamAccountAnswerUpdate = () => ({ PostContent: null })
    if (!isAnalysed) server.ExamAccountAnswerGetQuestionAnalysis = () => Promise.reject(new Error('cut'))
    const exam = await open()
    await exam.start()
    for (const question of exam.paper.value!.questions) exam.answer(question, 'a')
    await exam.submitByHand()
    expect([exam.state.value, isTold(), readSavedExamAnswers('x')]).toEqual([state, true, {}])
  },
)

it.each([
  [true, [2]],
  [false, []],
])(
  'if the time ran out while the page was closed, saved answers are submitted (answers saved: %s)',
  async (isKept, expected) => {
    // An answer left on the phone by an earlier visit; it must be submitted when the exam is
    // opened again.
    if (isKept) saveExamAnswer('x', '1', 'a')
    // By the server's clock three hours have passed, more than the 135 minutes allowed, so the
    // time is over at the start.
    server.ExamAccountAnswerCreate = () => ({
      PostContent: { BeginTime: '2026-03-01 08:00:00' },
      Callback: '2026-03-01 11:00:00',
    })
    const exam = await open()
    await exam.start()
    expect([exam.state.value, submissions(), memoryPhone.toasts]).toEqual(['result', expected, ['已超过答题时间']])
  },
)

it.each([
  ['false', 'start'],
  ['True', 'result'],
])(
  'if the server answers "%s" to whether the analysis is shown, the exam opens in the state "%s"',
  async (PostContent, state) => {
    // The flag may arrive as text. A text such as "false" is truthy in JavaScript, so its content
    // has to be compared, and "True" shows that capitals must not matter.
    server.ExamAccountAnswerCheckIsShowAnalysis = () => ({ PostContent })
    expect((await open()).state.value).toBe(state)
  },
)
