import { beforeEach, describe, expect, it } from 'vitest'
import { http } from '@/app/request'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import {
  examAnswersToSubmit,
  CourseGet,
  type CourseRecord,
  earnedCreditPercent,
  type ExamPaper,
  deleteSavedExamAnswers,
  saveExamAnswer,
  readSavedExamAnswers,
  lecturersOfCourse,
  createPaperWithAnswers,
  examSecondsLeft,
  reportFinishedLessons,
  type StudyRecord,
  saveAndReportFinishedLesson,
} from '.'

beforeEach(() => memoryPhone.reset())

it.each([
  [undefined, 0],
  [{ RevisedCredits: 0, TotalCredits: 0 }, 0],
  [{ RevisedCredits: 3, TotalCredits: 12 }, 25],
  [{ RevisedCredits: 15, TotalCredits: 12 }, 100],
  [{ RevisedCredits: 2, TotalCredits: 0 }, 100],
])('the credits %j fill the ring to %d%%', (info, rate) => expect(earnedCreditPercent(info)).toBe(rate))

it('lecturers come from the setting, or without a setting from the names in the course', () => {
  const course = { CcAccountStr: 'a,b', CcAccountNameStr: '郑国栋,苏慧敏' } as CourseRecord
  expect(lecturersOfCourse(course, null)).toEqual([
    { id: 'a', name: '郑国栋' },
    { id: 'b', name: '苏慧敏' },
  ])
  const lecturers = [
    { id: 'c', name: '丙' },
    { id: 'b', name: '乙', introduction: '讲师' },
  ]
  expect(lecturersOfCourse(course, lecturers)).toEqual([lecturers[1]])
  expect(lecturersOfCourse({ ...course, CcAccountStr: null }, null)).toEqual([])
})

it('lecturers are found by ids that the server writes in capitals', async () => {
  const ID = 'AB12CD34-00EF-4A1B-9C8D-0123456789AB'
  const answers = {
    Get: { Course: { CcAccountStr: ID, CcAccountNameStr: '苏慧敏' }, CourseFileList: [] },
    List: [{ Value: JSON.stringify([{ id: ID, name: '苏慧敏', introduction: '高级工程师' }]) }],
  }
  http.defaults.adapter = (config) => {
    const PostContent = answers[config.url!.split('/').at(-1) as keyof typeof answers]
    const data = JSON.stringify({ State: 1, PostContent })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  expect((await CourseGet('course')).lecturers).toMatchObject([{ introduction: '高级工程师' }])
})

it("the time left for an exam is calculated from the server's times, in whole seconds", () => {
  expect(examSecondsLeft(135, '2026-03-01 08:00:00', '2026-03-01 08:01:35')).toBe(133 * 60 + 25)
  expect(examSecondsLeft(1, '2026-03-01T08:00:00.000+08:00', '2026-03-01T08:00:59.400+08:00')).toBe(0)
  expect(examSecondsLeft(0, '', '')).toBeNull()
  expect(examSecondsLeft(10, null, undefined)).toBe(600)
})

describe('saved exam answers', () => {
  const option = (QuestionOptionID: string) => ({ QuestionOptionID, Content: '', ImgUrl: '' })
  const question = (QuestionID: string, Type: number) => ({
    Question: { QuestionID, Type, Title: '', ImgUrl: '', IsMustAnswer: true },
    OptionList: [option('a'), option('b')],
  })
  const group = (number: number, types: number[]) => ({
    Group: { QuestionGroupID: '', GroupName: '' },
    QuestionList: types.map((type, place) => question(`${number}${place}`, type)),
  })
  const paper: ExamPaper = {
    Exam: { ExamID: 'x', ExamName: '' },
    GroupList: [group(0, [1, 2, 3, 9]), group(1, [1, 1, 1, 1, 1]), group(2, [1, 1, 1])],
  }

  it('saved answers return to the paper, except options that it no longer has', () => {
    const { questions } = createPaperWithAnswers(paper, { '00': 'a', '01': ['b', 'gone'], '02': 'gone' })
    expect(questions.map(({ QIndex }) => QIndex)).toEqual([
      '01',
      '02',
      '03',
      '04',
      '05',
      '06',
      '07',
      '08',
      '09',
      10,
      11,
      12,
    ])
    expect(
      examAnswersToSubmit({ Exam: paper.Exam, questions })
        .slice(0, 4)
        .map(({ DetailList }) => DetailList),
    ).toEqual([[{ QuestionOptionID: 'a' }], [{ QuestionOptionID: 'b' }], [], []])
  })

  it('deleting the saved answers of one exam keeps those of another', () => {
    saveExamAnswer('x', '1', 'a')
    saveExamAnswer('y', '1', ['b'])
    saveExamAnswer('x', '2', 'b')
    deleteSavedExamAnswers('y')
    expect([readSavedExamAnswers('x'), readSavedExamAnswers('y')]).toEqual([{ 1: 'a', 2: 'b' }, {}])
    expect(NativeUtil.storage('cacheAnswer')).toEqual({ x: { 1: 'a', 2: 'b' } })
  })
})

it('a finished lesson is reported again until the server accepts it', async () => {
  const told: string[] = []
  let isBroken = true
  http.defaults.adapter = (config) => {
    told.push((JSON.parse(config.data as string) as { PostContent: StudyRecord }).PostContent.CourseDetailsID)
    if (isBroken) return Promise.reject(new Error('cut'))
    return Promise.resolve({ data: JSON.stringify({ State: 1 }), status: 200, statusText: '', headers: {}, config })
  }
  await saveAndReportFinishedLesson({ LearnPlanID: 'p', CourseDetailsID: 'a' } as StudyRecord)
  expect(await reportFinishedLessons()).toBe(false)
  isBroken = false
  expect([await reportFinishedLessons(), await reportFinishedLessons(), told]).toEqual([true, false, ['a', 'a', 'a']])
})

it('a finished lesson that causes a server error does not keep others from being reported', async () => {
  const told: string[] = []
  http.defaults.adapter = (config) => {
    const { CourseDetailsID } = (JSON.parse(config.data as string) as { PostContent: StudyRecord }).PostContent
    told.push(CourseDetailsID)
    const State = CourseDetailsID === 'broken' ? 255 : 1
    return Promise.resolve({ data: JSON.stringify({ State }), status: 200, statusText: '', headers: {}, config })
  }
  await saveAndReportFinishedLesson({ LearnPlanID: 'p', CourseDetailsID: 'broken' } as StudyRecord)
  await saveAndReportFinishedLesson({ LearnPlanID: 'p', CourseDetailsID: 'whole' } as StudyRecord)
  expect(await reportFinishedLessons()).toBe(false)
  expect(told.filter((id) => id === 'whole')).toEqual(['whole'])
})
