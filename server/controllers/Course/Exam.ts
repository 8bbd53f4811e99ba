import type { ListedExam } from '../../../src/services/school/records'
import { action, createPagedResult, type SignedCall } from '../../action'
import { requireLearnPlan } from '../../work/school/courses'
import {
  type ExamAttempt,
  examAttempts,
  type Exam,
  requirePlannedExam,
  exams,
  createExamPaper,
  findExamListNumber,
} from '../../work/school/exams'

function attemptsOf({ store, asker }: SignedCall): Map<string, Readonly<ExamAttempt>> {
  return new Map(
    store
      .table(examAttempts)
      .where({ AccountID: asker.account.ID })
      .map((attempt) => [attempt.ExamID, attempt]),
  )
}

const rowOf = ({ ExamID, ExamName, ExamEndTime, ExamLimitTime }: Exam, attempt?: ExamAttempt): ListedExam => ({
  ExamID,
  ExamName,
  ExamEndTime,
  ExamLimitTime,
  ActualScore: attempt?.SubmitTime ? attempt.Score : null,
})

const TO_TAKE = 1

export const GetPageAuthority = action<{ Type: number; ExamName?: string }>((call) => {
  const { Type, ExamName } = call.content
  const attempts = attemptsOf(call)
  const listedExams = call.store
    .table(exams)
    .all()
    .filter(
      (exam) => exam.ExamName.includes(ExamName ?? '') && findExamListNumber(exam, attempts.get(exam.ExamID)) === Type,
    )
    .sort((one, other) => one.ExamEndTime.localeCompare(other.ExamEndTime))
  // Exams to take begin with the earliest deadline; finished and missed ones with the latest.
  if (Type !== TO_TAKE) listedExams.reverse()
  return createPagedResult(
    listedExams.map((exam) => rowOf(exam, attempts.get(exam.ExamID))),
    call.page,
  )
})

export const GetPaperInfo = action<string>((call) => createExamPaper(requirePlannedExam(call, call.content)))

export const GetExamAccountList = action<string>((call) => {
  const { LearnPlanID } = requireLearnPlan(call, call.content)
  const attempts = attemptsOf(call)
  return call.store
    .table(exams)
    .where({ LearnPlanID })
    .map((exam) => {
      const attempt = attempts.get(exam.ExamID)
      const [place, { ExamID, ExamName }] = [findExamListNumber(exam, attempt), exam]
      return { ExamID, ExamName, Status: place === 2 ? 1 : attempt || place === 3 ? 2 : 0 }
    })
})
