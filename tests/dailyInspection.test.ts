import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { ProblemUser } from './support/followUp'
import { writePhoto } from './support/photo'
import { ProblemForm } from './support/registration'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let engineer: TestPhone
let photo: string
/** The contractor and the supervisor. Their phones start when the first test needs them. */
let others: ProblemUser[] = []

beforeAll(async () => {
  server = await startSite()
  engineer = await TestPhone.signedIn(server, '13800000001')
  photo = await writePhoto(engineer.page, join(engineer.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  // Waits for the first synchronisation: without a network the form needs the stored people, places and check items.
  await (await engineer.view('console')).getByRole('button', { name: '数据同步', exact: true }).waitFor()
  await engineer.waitUntilCached()
})

afterAll(async () => {
  await Promise.all([engineer, ...others.map(({ phone }) => phone)].map((phone) => phone.close()))
  await server.close()
})

const PROBLEM = '灰缝不饱满，透光'

/** Opens the only draft from the problem list. */
async function openDraft(): Promise<ProblemForm> {
  await engineer.page.getByRole('button', { name: '草稿 1' }).last().click()
  await engineer.inFront('#/draftList')
  await (await engineer.view('#/draftList')).getByText(PROBLEM).click()
  return ProblemForm.waitFor(engineer)
}

it('a problem that is registered without a network survives a killed browser, and can be sent later', async () => {
  await engineer.context.setOffline(true)
  await engineer.open('fieldInspection')
  await (await engineer.view('#/fieldInspection')).getByRole('button', { name: '新增问题' }).click()
  let registration = await ProblemForm.waitFor(engineer)
  await registration.takePhoto(photo)
  await registration.takePhoto(photo)
  await registration.choosePlace('3层', '301')
  await registration.chooseItem('砌体工程', '墙体砌筑')
  await registration.chooseDescription(PROBLEM)
  await registration.chooseRectifier('砺石建设工程有限公司', '高建军')
  // The open form stores its draft a moment after the last change.
  await engineer.waitUntilStored()

  await engineer.kill()
  engineer = await TestPhone.start(server.url, { folder: engineer.folder, offline: true })
  await engineer.inFront('console')
  await engineer.open('fieldInspection')
  registration = await openDraft()
  await registration.chooseRetester('陈立群')
  await registration.chooseDeadline()
  await registration.submit()
  await engineer.waitForToast('当前无可用网络，已保存为草稿')
  await engineer.inFront('#/draftList')
  await engineer.goBack()

  await engineer.context.setOffline(false)
  registration = await openDraft()
  await registration.submit()
  await engineer.waitForToast('提交成功')
  await engineer.inFront('#/draftList')
  await engineer.goBack()
  const list = await engineer.view('#/fieldInspection')
  await list
    .getByRole('listitem')
    .first()
    .filter({ hasText: PROBLEM })
    .filter({ hasText: '1#楼 1单元 3层 301' })
    .waitFor()
  await engineer.page.getByRole('button', { name: '草稿', exact: true }).waitFor()
})

/** Returns a function that says how many taps there have been since this call, in all web views. */
async function countTaps(): Promise<() => Promise<number>> {
  const listen = () =>
    addEventListener(
      'click',
      ({ isTrusted }) => {
        if (isTrusted) window.top!.name += '.'
      },
      true,
    )
  await engineer.context.addInitScript(listen)
  await Promise.all(engineer.page.frames().map((frame) => frame.evaluate(listen)))
  return () => engineer.page.evaluate(() => window.name.length)
}

it('a second problem in the next room takes at most ten taps after its photo', async () => {
  await (await engineer.view('#/fieldInspection')).getByRole('button', { name: '新增问题' }).click()
  const registration = await ProblemForm.waitFor(engineer)
  await registration.takePhoto(photo)
  const taps = await countTaps()
  await registration.choosePlace('3层', '302')
  await registration.cell('+常见问题').click()
  await registration.chooseDescription('通缝')
  await registration.submit()
  await engineer.waitForToast('提交成功')
  await engineer.inFront('#/fieldInspection')
  const count = await taps()
  expect(count).toBeGreaterThan(0)
  expect(count).toBeLessThanOrEqual(10)
})

const NEXT_PROBLEM = '通缝'

/** The users who work on the problems, each with a phone of his own. */
async function team(): Promise<[engineer: ProblemUser, contractor: ProblemUser, supervisor: ProblemUser]> {
  if (!others.length) {
    const phones = await Promise.all(['13800000003', '13800000002'].map((number) => TestPhone.signedIn(server, number)))
    others = phones.map((phone) => new ProblemUser(phone, photo))
  }
  return [new ProblemUser(engineer, photo), ...others] as [ProblemUser, ProblemUser, ProblemUser]
}

/** Expects the problem to be a to-do of `turn` alone, and to have this state in everybody's list. */
async function expectEverywhere(people: ProblemUser[], turn: ProblemUser | null, state: string) {
  await Promise.all(
    people.map(async (person) => {
      const todos = await person.openTodos()
      await expect.poll(() => person.rows(todos, PROBLEM).count()).toBe(person === turn ? 1 : 0)
      const tab = (await person.phone.view('footerNav')).getByRole('button', { name: '待办' })
      await expect
        .poll(async () => {
          const counts = [parseInt(await tab.innerText()) || 0, await todos.getByRole('listitem').count()]
          // The list first loads ten to-dos, while the tab counts all.
          return new Set(counts.map((count) => Math.min(count, 10))).size
        })
        .toBe(1)
      await person.phone.open('fieldInspection')
      const list = await person.phone.view('#/fieldInspection')
      await expect.poll(() => person.rows(list, PROBLEM).first().innerText()).toContain(state)
      await person.goBack('needHandle')
    }),
  )
}

it('a problem is rectified, refused, rectified again and closed, and all users see its state after each step', async () => {
  const people = await team()
  const [author, contractor, supervisor] = people
  await author.goBack('console')
  await expectEverywhere(people, contractor, '待整改')

  await contractor.openTodo(PROBLEM)
  await contractor.tapProblemAction('问题沟通')
  await contractor.say('脚手架明天才能搭好，能否延期？')

  const record = await author.openInList(PROBLEM)
  await record.getByText('能否延期？').waitFor()
  await author.tapProblemAction('调整整改期限')
  const deadline = await author.phone.view('#/changeRectificationDate')
  await deadline.getByText('调整后期限').click()
  await deadline.getByRole('button', { name: '确认' }).click()
  await deadline.getByRole('button', { name: '提交' }).click()
  await record.getByText('调整为').waitFor()
  await author.goBack('#/fieldInspection')
  await author.goBack('needHandle')

  await contractor.synchronise('needHandle')
  await contractor.phone.context.setOffline(true)
  await contractor.phone.open('checkProblem')
  const stored = await contractor.phone.view('#/checkProblem')
  const copy = await contractor.openFrom(stored, PROBLEM)
  await copy.getByRole('button', { name: '完成整改' }).click()
  await contractor.write('problemCommunicate', '已凿除并重新勾缝', true)
  await contractor.phone.page.getByRole('button', { name: '提交' }).click()
  await copy.getByText('等待上传').waitFor()
  await copy.getByText('待销项').waitFor()
  await contractor.goBack('#/checkProblem')
  await contractor.rows(stored, PROBLEM).waitFor({ state: 'detached' })
  await contractor.goBack('needHandle')
  await contractor.phone.context.setOffline(false)
  await contractor.synchronise('needHandle')
  await expectEverywhere(people, supervisor, '待销项')

  await supervisor.openTodo(PROBLEM)
  await supervisor.tapProblemAction('不同意销项')
  await supervisor.say('勾缝不连续，请返工')
  await expectEverywhere(people, contractor, '待整改')

  await (await contractor.openTodo(PROBLEM)).getByRole('button', { name: '完成整改' }).click()
  await contractor.say('已返工', true)
  await expectEverywhere(people, supervisor, '待销项')

  const list = await supervisor.open('fieldInspection')
  const below = await supervisor.openFrom(list, PROBLEM)
  const messages = await supervisor.open('console/messageList')
  await messages.locator('.news').first().click()
  await supervisor.tapProblemAction('同意销项')
  await supervisor.say('复查合格')
  // The record and the list below didn't open the message's page, but show the problem's new state.
  await supervisor.goBack('#/checkProblemDetail')
  await below.getByText('已销项').waitFor()
  await supervisor.goBack('#/fieldInspection')
  await supervisor.rows(list, PROBLEM).first().getByText('已销项').waitFor()
  await supervisor.goBack('needHandle')
  await expectEverywhere(people, null, '已销项')
})

it('a step that comes after another user has voided the problem is refused with his name, and its text stays in the form', async () => {
  const [author, contractor] = await team()
  const record = await contractor.openTodo(NEXT_PROBLEM)
  await record.getByRole('button', { name: '完成整改' }).click()
  const late = await contractor.write('problemChildCommit', '已返工', true)

  await author.openInList(NEXT_PROBLEM)
  await author.tapProblemAction('问题作废')
  await author.say('重复登记')

  await late.getByRole('button', { name: '提交' }).click()
  await contractor.phone.waitForToast(/周敏已于.*作废问题/)
  await expect.poll(() => late.getByRole('textbox').inputValue()).toBe('已返工')
  await late.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await contractor.phone.goBack()
  await (await contractor.phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await contractor.phone.inFront('#/checkProblemDetail')
  await record.getByText('已作废').waitFor()
  await record.getByRole('button', { name: '更多操作' }).waitFor({ state: 'detached' })
  await contractor.goBack('needHandle')
  await contractor.rows(await contractor.phone.view('needHandle'), NEXT_PROBLEM).waitFor({ state: 'detached' })
})
