import type { ExamAnswerItem } from '../../../src/services/school/records'
import { action, timeWithDashes, refuse, Reply } from '../../action'
import { attemptAt, begin, endedAttempt, examFor, handIn, resultOf } from '../../work/school/exams'

export const CheckIsShowAnalysis = action<string>((call) =>
  Boolean(attemptAt(call, examFor(call, call.content))?.SubmitTime),
)

export const Create = action<{ ExamID: string }>((call) => {
  const { BeginTime } = begin(call, examFor(call, call.content.ExamID))
  return new Reply({ PostContent: { BeginTime }, Callback: timeWithDashes() })
})

export const Update = action<ExamAnswerItem[]>((call) => {
  const [first] = call.content
  const exam = examFor(call, first?.Question.ExamID ?? refuse('答卷中没有试题'))
  return resultOf(call, exam, handIn(call, exam, call.content))
})

export const GetQuestionAnalysis = action<string>((call) => {
  const exam = examFor(call, call.content)
  return resultOf(call, exam, endedAttempt(call, exam))
})
