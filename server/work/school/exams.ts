import type {
  AnsweredOption,
  AnsweredQuestion,
  ExamAnswerItem,
  ExamAnswerResult,
  ExamPaper,
  QuestionOption,
} from '../../../src/services/school/records'
import { throwRefusal, type SignedCall } from '../../action'
import { omitFields } from '../../company/lists'
import { accounts } from '../../company/records'
import { defineTable } from '../../store/table'
import { MINUTE, timeWithDashes, parseTime } from '../../times'
import { learnPlans } from './courses'

export interface ExamQuestion {
  QuestionID: string
  Title: string
  Type: number
  ImgUrl: string | null
  IsMustAnswer: boolean
  Score: number
  options: (QuestionOption & { IsTrue: boolean })[]
}

export interface Exam {
  ExamID: string
  LearnPlanID: string
  ExamName: string
  ExamEndTime: string
  /** In minutes. 0: no limit. */
  ExamLimitTime: number
  groups: { QuestionGroupID: string; GroupName: string; questions: ExamQuestion[] }[]
}

/** The IDs of the chosen options, by the ID of their question. */
export type ExamAnswers = Record<string, string[]>

/** An account's attempt at an exam. Each account has only one. */
export interface ExamAttempt {
  /** IDs of account and exam, separated by a space. */
  AttemptID: string
  AccountID: string
  ExamID: string
  BeginTime: string
  /** Empty until the answers are submitted. */
  SubmitTime: string
  answers: ExamAnswers
  Score: number
}

export const exams = defineTable<Exam>('exam', 'ExamID', { by: 'LearnPlanID', of: learnPlans })
export const examAttempts = defineTable<ExamAttempt>('examAttempt', 'AttemptID', { person: 'AccountID' })

export const requirePlannedExam = ({ store }: SignedCall, ExamID: string): Readonly<Exam> =>
  store.table(exams).get(ExamID) ?? throwRefusal('该考试不在您的学习计划中')

const attemptID = (AccountID: string, ExamID: string) => `${AccountID} ${ExamID}`

export const findAttemptOfAsker = ({ store, asker }: SignedCall, { ExamID }: Exam) =>
  store.table(examAttempts).get(attemptID(asker.account.ID, ExamID))

const questionsOf = ({ groups }: Exam) => groups.flatMap(({ questions }) => questions)

/** True if all right options are chosen, and no others. */
const isRight = ({ options }: ExamQuestion, chosen: readonly string[] = []) =>
  options.every(({ QuestionOptionID, IsTrue }) => IsTrue === chosen.includes(QuestionOptionID))

const rightOnes = (exam: Exam, answers: ExamAnswers) =>
  questionsOf(exam).filter((question) => isRight(question, answers[question.QuestionID]))

export const calculateExamScore = (exam: Exam, answers: ExamAnswers) =>
  rightOnes(exam, answers).reduce((sum, { Score }) => sum + Score, 0)

const hasEnded = ({ ExamEndTime }: Exam) => (parseTime(ExamEndTime) ?? Infinity) < Date.now()

/** The list in which the exam stands. 1: to take. 2: finished. 3: missed. */
export function findExamListNumber(exam: Exam, attempt: ExamAttempt | undefined): 1 | 2 | 3 {
  if (attempt?.SubmitTime) return 2
  return hasEnded(exam) ? 3 : 1
}

/** The questions as phones get them: without scores, and without telling which options are right. */
export const createExamPaper = ({ ExamID, ExamName, ExamLimitTime, groups }: Exam): ExamPaper => ({
  Exam: { ExamID, ExamName, ExamLimitTime },
  GroupList: groups.map(({ questions, ...Group }) => ({
    Group,
    QuestionList: questions.map(({ options, ...question }) => ({
      Question: omitFields(question, 'Score'),
      OptionList: options.map((option) => omitFields(option, 'IsTrue') as QuestionOption),
    })),
  })),
})

export function beginExam(call: SignedCall, exam: Exam): Readonly<ExamAttempt> {
  const attempt = findAttemptOfAsker(call, exam)
  if (attempt?.SubmitTime) throwRefusal('您已交卷，不能再次答题')
  if (attempt) return attempt
  if (hasEnded(exam)) throwRefusal('考试已截止，不能开始答题')
  const AccountID = call.asker.account.ID
  return call.store.table(examAttempts).put({
    AttemptID: attemptID(AccountID, exam.ExamID),
    AccountID,
    ExamID: exam.ExamID,
    BeginTime: timeWithDashes(),
    SubmitTime: '',
    answers: {},
    Score: 0,
  })
}

/** Submits the asker's answers, even after the time limit. Only the first submission counts. */
export function submitExam(call: SignedCall, exam: Exam, items: readonly ExamAnswerItem[]): Readonly<ExamAttempt> {
  const attempt = findAttemptOfAsker(call, exam) ?? throwRefusal('请先开始答题，再提交答卷')
  if (attempt.SubmitTime) return attempt
  const answers = Object.fromEntries(
    items.map(({ Question, DetailList }) => [
      Question.QuestionID,
      DetailList.map(({ QuestionOptionID }) => QuestionOptionID),
    ]),
  )
  return call.store
    .table(examAttempts)
    .update(attempt.AttemptID, { answers, SubmitTime: timeWithDashes(), Score: calculateExamScore(exam, answers) })
}

function analysisOf(exam: Exam, { AttemptID, answers }: ExamAttempt): AnsweredQuestion[] {
  return questionsOf(exam).map(({ QuestionID, Title, Score, ImgUrl, options }) => ({
    Question: { ExamAccountAnswerQuestionID: `${AttemptID} ${QuestionID}`, Title, Score, ImgUrl },
    OptionList: options.map((option): AnsweredOption => ({
      ...option,
      IsAnswer: answers[QuestionID]?.includes(option.QuestionOptionID) ?? false,
    })),
  }))
}

export function createExamResult({ store }: SignedCall, exam: Exam, attempt: ExamAttempt): ExamAnswerResult {
  const { ExamID } = exam
  const { Score, AccountID, answers } = attempt
  const others = store.whole
    .table(examAttempts)
    .where({ ExamID })
    .filter((other) => other.SubmitTime && other.AccountID !== AccountID)
  const beaten = others.filter((other) => other.Score < Score)
  return {
    ActualScore: Score,
    Score,
    CorrectNumber: rightOnes(exam, answers).length,
    AchievementRate: others.length ? Math.round((100 * beaten.length) / others.length) : 0,
    AccountName: store.whole.table(accounts).get(AccountID)?.UserName ?? '',
    AnswerList: analysisOf(exam, attempt),
  }
}

/**
 * The asker's finished attempt. Throws until he has submitted his answers or run out of time. In the second case it
 * submits the attempt without answers.
 */
export function requireEndedAttempt(call: SignedCall, exam: Exam): Readonly<ExamAttempt> {
  const attempt = findAttemptOfAsker(call, exam) ?? throwRefusal('您没有参加此考试，没有答题解析')
  const end = exam.ExamLimitTime ? (parseTime(attempt.BeginTime) ?? 0) + exam.ExamLimitTime * MINUTE : Infinity
  if (!attempt.SubmitTime && end > Date.now()) throwRefusal('交卷后才能查看答题解析')
  return submitExam(call, exam, [])
}
