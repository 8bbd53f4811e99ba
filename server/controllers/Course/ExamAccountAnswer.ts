/*
 * Takes a user through a planned exam: start, submission of the answers, and the result with its
 * analysis. Every action first resolves the exam through requirePlannedExam. Update submits and
 * returns the result at once, while GetQuestionAnalysis builds the same kind of result later, from
 * an attempt that has ended.
 */
import type { ExamAnswerItem } from '../../../src/services/school/records'
import { action, timeWithDashes, throwRefusal, Reply } from '../../action'
import {
  findAttemptOfAsker,
  beginExam,
  requireEndedAttempt,
  requirePlannedExam,
  submitExam,
  createExamResult,
} from '../../work/school/exams'

/**
 * False both without an attempt and while the attempt has no SubmitTime yet.
 */
export const CheckIsShowAnalysis = action<string>((call) =>
  Boolean(findAttemptOfAsker(call, requirePlannedExam(call, call.content))?.SubmitTime),
)

export const Create = action<{ ExamID: string }>((call) => {
  const { BeginTime } = beginExam(call, requirePlannedExam(call, call.content.ExamID))
  return new Reply({ PostContent: { BeginTime }, Callback: timeWithDashes() })
})

export const Update = action<ExamAnswerItem[]>((call) => {
  // The first answer alone decides which exam is meant, so an empty list is refused before any
  // lookup.
  const [first] = call.content
  const exam = requirePlannedExam(call, first?.Question.ExamID ?? throwRefusal('答卷中没有试题'))
  return createExamResult(call, exam, submitExam(call, exam, call.content))
})

export const GetQuestionAnalysis = action<string>((call) => {
  const exam = requirePlannedExam(call, call.content)
  return createExamResult(call, exam, requireEndedAttempt(call, exam))
})
