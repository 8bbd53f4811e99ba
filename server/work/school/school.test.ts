/*
 * Exercises learning plans, exams, course comments and lesson films, mostly by sending requests as
 * different people of a sample company. Some records are put straight into its store first, where
 * a request could not create the needed state. The company and its store are created once and
 * shared, so what one test writes is still there for the next. Therefore each exam gets its own
 * ID, and study totals are compared with a snapshot taken before.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import type { Lesson, LearnPlanCourse, StudyInfo } from '../../../src/services/school/records'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../../tests/support/sampleCompany'
import { sampleId } from '../../company/records'
import { createLessonFilm } from '../../drawings/films'
import { timeWithDashes } from '../../times'
import { examAttempts, type Exam, exams } from './exams'

const company = await SampleCompany.create()
const { store } = company
/**
 * Binds a sender to one controller. The sender then takes the person who asks, the action and its
 * data; its type argument describes PostContent.
 */
const at = (controller: string) => company.senderAt(`MORV.Api.Admin.Course/${controller}`)
/**
 * The names on the left must stand in the same order as the controllers below. The cast turns the
 * array that `map` returns into a tuple, so each sender has a definite type.
 */
const [course, study, comment, exam, answers] = [
  'Course',
  'CourseAccountStudy',
  'CourseComment',
  'Exam',
  'ExamAccountAnswer',
].map(at) as [
  ReturnType<typeof at>,
  ReturnType<typeof at>,
  ReturnType<typeof at>,
  ReturnType<typeof at>,
  ReturnType<typeof at>,
]

const FRESH = '高处作业安全防护'
const LearnPlanID = sampleId(`learning plan ${FRESH}`)
const FOREIGN = '该课程不在您的学习计划中'

it('a course counts as studied once all its lessons were watched to the end, and stays so', async () => {
  const info = async () => (await course<StudyInfo>(OWNER, 'GetStudyInfo', null)).PostContent
  const statuses = async () => (await course<Lesson[]>(OWNER, 'GetCourseDetails', LearnPlanID)).PostContent
  // Type 2 asks for finished courses, so exactly one hit by name means that the course is
  // complete.
  const isStudied = async () =>
    (await course<{ Items: LearnPlanCourse[] }>(OWNER, 'GetLearnPlanCoursePage', { CourseName: FRESH, Type: 2 }))
      .PostContent.Items.length === 1
  const before = await info()
  const [first, second] = await statuses()
  const watch = (lesson: Lesson | undefined, LearnTime: number, TotalLearnTime: number) =>
    study(OWNER, 'Create', { LearnPlanID, CourseDetailsID: lesson!.CourseDetailsID, LearnTime, TotalLearnTime })
  // A film of unknown length, 0 of 0 seconds, must not count as watched, though 0 >= 0 - 2 holds.
  // That is why saveLessonProgress also demands a positive total.
  await watch(first, 0, 0)
  // One second short: 147 is less than 150 - 2, so the lesson stays at status 1, begun but not
  // studied.
  await watch(second, 147, 150)
  expect((await statuses()).map(({ Status }) => Status)).toEqual([1, 1])
  // 148 is just enough, as 2 seconds may be missing at the end.
  await watch(first, 148, 150)
  await watch(second, 150, 150)
  // An earlier position that arrives late. The lesson keeps its time of completion and its later
  // position of 150.
  await watch(second, 60, 150)
  expect([(await statuses()).map(({ Status }) => Status), await isStudied()]).toEqual([[2, 2], true])
  // TotalCredits stays as it was, because it counts every planned course, studied or not. The 2
  // credits only move into RevisedCredits.
  expect(await info()).toEqual({
    ...before,
    RevisedCredits: before.RevisedCredits + 2,
    LearnedCount: before.LearnedCount + 1,
    YearLearnedCount: before.YearLearnedCount + 1,
  })
})

/** Adds an exam whose questions give 10, 20 and 30 points. The last question has two right options. */
function addExam(id: string, more: Partial<Exam> = {}): Exam {
  // Joins question and place into the option's ID: place 1 of question 2 is '21'.
  const option = (question: number, place: number, IsTrue: boolean) => ({
    QuestionOptionID: `${question}${place}`,
    Content: '',
    ImgUrl: '',
    IsTrue,
  })
  // Option 0 is always right and option 2 always wrong. Option 1 is right only in question 2, so
  // that question needs both '20' and '21'.
  const questions = [10, 20, 30].map((Score, number) => ({
    QuestionID: String(number),
    Title: '',
    Type: number === 2 ? 2 : 1,
    ImgUrl: '',
    IsMustAnswer: true,
    Score,
    options: [option(number, 0, true), option(number, 1, number === 2), option(number, 2, false)],
  }))
  // An exam with the same ID is replaced, which lets a test move a deadline later. `more` comes
  // last so that it overrides the defaults, such as a deadline 1000 seconds ahead.
  return store.change(() =>
    store.table(exams).put({
      ExamID: id,
      LearnPlanID,
      ExamName: id,
      ExamEndTime: timeWithDashes(Date.now() + 1e6),
      ExamLimitTime: 10,
      groups: [{ QuestionGroupID: 'g', GroupName: '', questions }],
      ...more,
    }),
  )
}
/**
 * The place of a list in `chosen` is the ID of its question. Questions beyond the end of `chosen`
 * are left out of the submission and count as unanswered.
 */
const items = (ExamID: string, chosen: string[][]) =>
  chosen.map((options, number) => ({
    Question: { ExamID, QuestionID: String(number) },
    DetailList: options.map((QuestionOptionID) => ({ QuestionOptionID })),
  }))

it('a question with half of its right options gives no points, and the result tells the share of lower scores', async () => {
  const { ExamID } = addExam('scored')
  // Four submitted attempts of other accounts, against which the owner's score is ranked.
  store.change(() =>
    [10, 30, 30, 60].forEach((Score, number) =>
      store.table(examAttempts).put({
        AttemptID: `${number}`,
        AccountID: `${number}`,
        ExamID,
        BeginTime: timeWithDashes(),
        SubmitTime: timeWithDashes(),
        answers: {},
        Score,
      }),
    ),
  )
  expect(JSON.stringify(await exam(OWNER, 'GetPaperInfo', ExamID))).not.toContain('IsTrue')
  expect(await answers(OWNER, 'Update', items(ExamID, [['00']]))).toMatchObject({
    State: 2,
    Msg: '请先开始答题，再提交答卷',
  })
  await answers(OWNER, 'Create', { ExamID })
  // Refused, because the attempt is neither submitted nor past its 10 minutes.
  expect(await answers(OWNER, 'GetQuestionAnalysis', ExamID)).toMatchObject({ State: 2 })
  // 10 + 20 points; the last question gives none because '21' is missing. Of the four others only
  // the one with 10 points is lower, since equal scores aren't beaten: 1 / 4 is 25 %.
  const result = { ActualScore: 30, CorrectNumber: 2, AchievementRate: 25 }
  expect((await answers(OWNER, 'Update', items(ExamID, [['00'], ['10'], ['20']]))).PostContent).toMatchObject(result)
  // All answers are right now, which would give 60 points, but the first submission stands.
  expect((await answers(OWNER, 'Update', items(ExamID, [['00'], ['10'], ['20', '21']]))).PostContent).toMatchObject(
    result,
  )
})

it('an exam cannot be begun after its deadline, but one that was begun in time can still be submitted', async () => {
  const { ExamID } = addExam('late')
  // Asks for all three lists and returns the number of the one that holds the exam, or 0 if none
  // does.
  const placeOf = async (who: string) => {
    const lists = await Promise.all(
      [1, 2, 3].map((Type) => exam<{ Items: Exam[] }>(who, 'GetPageAuthority', { Type, ExamName: ExamID })),
    )
    return lists.findIndex(({ PostContent }) => PostContent.Items.length) + 1
  }
  await answers(SUPERVISOR, 'Create', { ExamID })
  expect(await placeOf(CONTRACTOR)).toBe(1)
  // Puts the deadline 5 seconds into the past. The supervisor's attempt lies in another table and
  // survives the replacement.
  addExam('late', { ExamEndTime: timeWithDashes(Date.now() - 5000) })
  // An attempt that was begun but not submitted doesn't keep the exam out of the list of missed
  // ones.
  expect(await Promise.all([CONTRACTOR, SUPERVISOR].map(placeOf))).toEqual([3, 3])
  expect(await answers(CONTRACTOR, 'Create', { ExamID })).toMatchObject({ State: 2, Msg: '考试已截止，不能开始答题' })
  expect(await answers(SUPERVISOR, 'Update', items(ExamID, [['00'], [], []]))).toMatchObject({
    State: 1,
    PostContent: { ActualScore: 10 },
  })
  expect(await placeOf(SUPERVISOR)).toBe(2)
})

it('an exam whose time limit is over can still be submitted, until its right answers were read', async () => {
  const { ExamID } = addExam('run out')
  const finished = async (who: string) =>
    (
      await exam<{ Items: { ActualScore: number }[] }>(who, 'GetPageAuthority', { Type: 2, ExamName: ExamID })
    ).PostContent.Items.map(({ ActualScore }) => ActualScore)
  for (const who of [OWNER, CONTRACTOR]) await answers(who, 'Create', { ExamID })
  // 601 seconds is just over the limit of 10 minutes, yet before the exam's deadline. Only Date is
  // faked, so real timers go on working while requests are handled.
  vi.useFakeTimers({ now: Date.now() + 601_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // Running out of time doesn't finish an attempt by itself; only a submission does.
  expect(await finished(OWNER)).toEqual([])
  await answers(CONTRACTOR, 'Update', items(ExamID, [['00']]))
  // Reading the analysis submits the owner's open attempt without answers, for 0 points. The
  // contractor's has been submitted already and keeps its 10.
  for (const who of [OWNER, CONTRACTOR]) await answers(who, 'GetQuestionAnalysis', ExamID)
  expect([await finished(OWNER), await finished(CONTRACTOR)]).toEqual([[0], [10]])
  expect(await answers(OWNER, 'Update', items(ExamID, [['00']]))).toMatchObject({ PostContent: { ActualScore: 0 } })
})

it('a comment that is sent again after a lost response replaces its first version, and an empty one is refused', async () => {
  const CourseID = sampleId(`course ${FRESH}`)
  const texts = async () =>
    (await comment<{ Items: { Content: string }[] }>(SUPERVISOR, 'GetPage', { CourseID })).PostContent.Items.map(
      ({ Content }) => Content,
    )
  await comment(OWNER, 'Create', { CourseID, Content: '很有用' }, 'k')
  // The same key 'k' marks this as a repetition of the request above, so one comment remains, with
  // the newer text.
  await comment(OWNER, 'Create', { CourseID, Content: '很有用，谢谢' }, 'k')
  expect(await texts()).toEqual(['很有用，谢谢'])
  expect(await comment(OWNER, 'Create', { CourseID, Content: ' ' })).toMatchObject({
    State: 2,
    Msg: '评论内容不能为空',
  })
})

it('courses and exams outside the learning plans of a user are refused', async () => {
  const name = '区域管理者研修'
  // A record that doesn't exist is refused with the same messages, so these names must match the
  // sample data for the test to prove anything.
  const ids = {
    course: sampleId(`course ${name}`),
    plan: sampleId(`learning plan ${name}`),
    exam: sampleId('exam 管理者考试'),
  }
  expect(await course(OWNER, 'Get', ids.course)).toMatchObject({ State: 2, Msg: FOREIGN })
  expect(await course(OWNER, 'GetCourseDetails', ids.plan)).toMatchObject({ State: 2, Msg: FOREIGN })
  expect(await comment(OWNER, 'GetPage', { CourseID: ids.course })).toMatchObject({ State: 2, Msg: FOREIGN })
  expect(await exam(OWNER, 'GetPaperInfo', ids.exam)).toMatchObject({ State: 2, Msg: '该考试不在您的学习计划中' })
})

it('the film of a lesson has the length of the lesson, and its sample table points to its data', async () => {
  const film = (await createLessonFilm('UploadFiles/films/000-150.mp4'))!
  // Reads the 32-bit number that starts `distance` bytes after the first letter of a box name in
  // the MP4 file.
  const after = (name: string, distance: number) => film.readUInt32BE(film.indexOf(name) + distance)
  // Duration divided by time scale gives seconds.
  expect(after('mvhd', 20) / after('mvhd', 16)).toBe(150)
  // The first chunk offset must point just behind the four letters of 'mdat', where the data
  // begins.
  expect(after('stco', 12)).toBe(film.indexOf('mdat') + 4)
})
