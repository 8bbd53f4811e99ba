/*
 * Takes three users through a course and its exam: one studies and runs out of time, one hands in
 * his answers, and one misses the deadline. The tests share a server, its stopped clock and the
 * phones, and they build on each other. The first leaves a studied course and a comment that later
 * tests look for. The clock only moves forward, so the order of the tests must stay as it is.
 */
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { SampleServer } from '../server/start'
import { PhoneUser } from './support/person'
import { startSite, TestPhone } from './support/site'

const COURSE = '高处作业安全防护'
const EXAM = '高处作业安全考试'
const COMMENT = '安全带高挂低用，讲得很清楚'
const MINUTE = 60_000
/**
 * The order decides the roles: trainee, colleague, absentee.
 */
const COLLEAGUES = ['13800000003', '13800000001', '13800000002']

let server: SampleServer
/**
 * Replaced during the exam test, when a new browser takes over from the killed one. The cleanup
 * then closes the new one.
 */
let trainee: PhoneUser
let colleague: PhoneUser
let absentee: PhoneUser

// Only Date is faked. Timers keep running, since waiting and polling depend on them. It happens
// before the server starts, so that the server sees the stopped clock from the beginning.
beforeAll(async () => {
  // Stops the server's clock, which only the test moves on. The phones have clocks of their own.
  vi.useFakeTimers({ toFake: ['Date'] })
  server = await startSite()
  const phones = await Promise.all(COLLEAGUES.map((number) => TestPhone.signedIn(server, number)))
  ;[trainee, colleague, absentee] = phones.map((phone) => new PhoneUser(phone, '')) as [PhoneUser, PhoneUser, PhoneUser]
})
afterAll(async () => {
  vi.useRealTimers()
  await Promise.all([trainee, colleague, absentee].map(({ phone }) => phone.close()))
  await server.close()
})

/** Opens the user's list of courses or exams from the workbench. */
async function enter(person: PhoneUser, entry: '我的学习' | '我的考试') {
  await person.phone.tap((await person.phone.view('console')).getByText(entry, { exact: true }))
  return person.page(entry === '我的学习' ? 'schoolmyCourse' : 'schoolMyExam')
}

/**
 * `list` can be the page of a course or the list of exams, as both lead to the same exam page. The
 * visible timer tells that the exam has begun.
 */
async function startExam(person: PhoneUser, list: Frame) {
  await list.getByText(EXAM).click()
  const exam = await person.page('schoolOnlineExam')
  await exam.getByRole('button', { name: '开始答题' }).click()
  await exam.getByRole('timer').waitFor()
  return exam
}

/** Answers the first questions of an exam. `options` holds the index of the chosen option for each. */
async function answer(exam: Frame, options: number[]) {
  for (const [question, option] of options.entries()) {
    await exam.getByRole('group').nth(question).locator('input').nth(option).check()
  }
}

it('a course counts as studied once its document was read and its films were played, and takes a comment', async () => {
  const courses = await enter(trainee, '我的学习')
  await courses.getByText('累计已学课程：14').waitFor()
  await courses.getByText(COURSE).click()
  const course = await trainee.page('schoolstudyCourse')
  await course.getByRole('button', { name: '安全操作规程.pdf' }).click()
  // Waits for a canvas with a width other than 0, because the open page alone does not show that
  // the document was drawn.
  await (await trainee.page('pdfVIew')).locator('canvas:not([width="0"])').first().waitFor()
  await trainee.phone.inFront('#/pdfVIew')
  await trainee.goBack('#/schoolstudyCourse')
  await course.getByRole('button', { name: '播放课程' }).click()
  await course.getByRole('tab', { name: '评论' }).click()
  await course.getByPlaceholder('写评论').fill(COMMENT)
  await course.getByRole('button', { name: '发送' }).click()
  await trainee.rows(course, COMMENT).waitFor()
  // Waits until both films have played to their ends.
  await course.getByRole('tab', { name: '课时' }).click()
  // Index 1 is the second such button, so this passes only when two lessons are marked as studied.
  await course.getByRole('button', { name: '已学习' }).nth(1).waitFor()
  await trainee.goBack('#/schoolmyCourse')
  await trainee.rows(courses, COURSE).waitFor({ state: 'detached' })
  await trainee.goBack('console')
})

it('exam answers survive a lost network and a killed browser, and are handed in when the time is over', async () => {
  const courses = await enter(trainee, '我的学习')
  // One more than the 14 at the start of the test before, which finished a course.
  await courses.getByText('累计已学课程：15').waitFor()
  await courses.getByText('总学分：49').waitFor()
  await expect.poll(() => courses.locator('.within strong').innerText()).toBe('26')
  await courses.getByRole('tab', { name: '已学课程' }).click()
  await courses.getByText(COURSE).click()
  const course = await trainee.page('schoolstudyCourse')
  await course.getByRole('tab', { name: '考试' }).click()
  const begun = await startExam(trainee, course)
  await answer(begun, [1])
  // The second and third answers are given without a network, so after the restart they can come
  // only from what the phone has stored.
  await trainee.phone.context.setOffline(true)
  await answer(begun, [1, 0, 0])
  const { folder } = trainee.phone
  // The kill gives the browser no chance to write anything more, so the answers must be in its
  // folder before it. The new browser starts from the same folder.
  await trainee.phone.waitUntilStored()
  await trainee.phone.kill()
  // Moves the server's clock on by 560 seconds, which is 40 seconds less than ten minutes. The
  // timer must then show at most 00:40, so the test can wait for the end of the exam.
  vi.setSystemTime(Date.now() + 10 * MINUTE - 40_000)
  trainee = new PhoneUser(await TestPhone.start(server.url, { folder }), '')
  await trainee.phone.inFront('console')
  const exam = await startExam(trainee, await enter(trainee, '我的考试'))
  await expect.poll(() => exam.getByRole('timer').innerText()).toMatch(/00:([0-3]\d|40)$/)
  await expect.poll(() => exam.locator('input:checked').count()).toBe(3)
  // Nobody presses the button to hand in: the exam has to end by itself.
  await exam.getByText('考试已结束').waitFor()
  await trainee.goBack('#/schoolMyExam')
  const exams = await trainee.page('schoolMyExam')
  await exams.getByRole('tab', { name: '已考完' }).click()
  const row = trainee.rows(exams, EXAM)
  await row.getByText('20分').waitFor()
  await row.getByRole('button').click()
  await (await trainee.page('schoolOnlineExam')).getByText('答题解析').waitFor()
})

it('a second trainee sees the comment, and his exam pauses the film and ends with his rank', async () => {
  await (await enter(colleague, '我的学习')).getByText(COURSE).click()
  const course = await colleague.page('schoolstudyCourse')
  await course.getByRole('tab', { name: '评论' }).click()
  await colleague.rows(course, COMMENT).waitFor()
  await course.getByRole('button', { name: '播放课程' }).click()
  const film = course.locator('video')
  // A film that reaches its end counts as paused too. In a loop it has no end, so the check below
  // can only pass if the exam stopped it.
  await film.evaluate((video: HTMLVideoElement) => {
    video.loop = true
  })
  await course.getByRole('tab', { name: '考试' }).click()
  const exam = await startExam(colleague, course)
  expect(await film.evaluate(({ paused }: HTMLVideoElement) => paused)).toBe(true)
  await answer(exam, [1, 0, 0, 0, 1])
  await exam.getByRole('button', { name: '提交' }).click()
  await exam.getByText('你已战胜100%的用户！').waitFor()
  await colleague.goBack('#/schoolstudyCourse')
  await course.getByRole('button', { name: EXAM }).getByText('已完成').waitFor()
})

it('an exam whose deadline has passed moves to the missed exams', async () => {
  const exams = await enter(absentee, '我的考试')
  await absentee.rows(exams, EXAM).waitFor()
  const search = exams.getByPlaceholder('请输入考试名称')
  // As a wildcard, % would match every name. Taken as a plain character it must find nothing,
  // which also gives the empty list for the swipe below.
  await search.fill('%')
  await exams.getByText('没有符合条件的记录').waitFor()
  // An empty list can be pulled down to refresh anywhere on the page, also far below its text.
  const { page } = absentee.phone
  // The wait for the request comes first in the list, so it is already listening when the swipe
  // begins.
  await Promise.all([
    page.waitForRequest((request) => request.url().endsWith('/Exam/GetPageAuthority')),
    absentee.phone.swipe({ x: 200, y: 600 }, 0, 200),
  ])
  await search.fill('')
  await absentee.rows(exams, EXAM).waitFor()
  // Moves the server 31 days on, past the deadline. The phone's clock stays behind, so the exam
  // can count as missed only by the server's time.
  vi.setSystemTime(Date.now() + 31 * 24 * 60 * MINUTE)
  await exams.getByRole('tab', { name: '缺考' }).click()
  await absentee.rows(exams, EXAM).waitFor()
})
