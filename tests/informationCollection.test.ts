/*
 * Follows a questionnaire from its publication at a desk to the answers of two users, one who
 * fills it in and one who lets the deadline pass. The first test publishes the task, and the
 * second needs it, still unanswered by the builder. The manager's answers are read back from the
 * form after a killed browser, a withdrawal and a form closed without warning, which shows what
 * the phone and the server have kept. For the late user the test moves its own clock past the
 * deadline instead of waiting.
 */
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { type SampleServer, samplePassword } from '../server/start'
import { PhoneUser } from './support/person'
import type { PhoneWindow } from './support/phoneWindow'
import { writePhoto } from './support/photo'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

const FORM = 'IcOnlineFill'
const MINE = 'informationCollectionIndex'
const MESSAGES = 'console/messageList'
const TASK = '冬季停工摸底'
const HOUR = 60 * 60 * 1000

let server: SampleServer
let publisher: PhoneUser
let manager: PhoneUser
let builder: PhoneUser
let photo: string

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000001', '13800000006', '13800000003'].map((number) => TestPhone.signedIn(server, number)),
  )
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 800, height: 600 })
  ;[publisher, manager, builder] = phones.map((phone) => new PhoneUser(phone, photo)) as [
    PhoneUser,
    PhoneUser,
    PhoneUser,
  ]
})

afterAll(async () => {
  // The second test leaves the date faked, so it is put back before the phones and the server
  // close.
  vi.useRealTimers()
  await Promise.all([publisher, manager, builder].map(({ phone }) => phone.close()))
  await server.close()
})

/** The time in China, where the phones are. */
const localTime = (time: number) => new Date(time + 8 * HOUR).toISOString().slice(0, 19)

async function publish() {
  const desk = await publisher.phone.context.newPage()
  await desk.goto(`${SITE_ADDRESS}/Morv.Html.Website/collection`)
  await desk.getByLabel('账号').fill('13800000001')
  await desk.getByLabel('密码').fill(samplePassword)
  await desk.getByRole('button', { name: '登录' }).click()
  await desk.getByLabel('任务名称').fill(TASK)
  await desk.getByLabel('模板').selectOption('复工情况调查')
  await desk.getByLabel('填报范围').selectOption('楼栋组团')
  // The field takes a local time without a zone. At 02:00 UTC the deadline is 03:00 UTC; eight
  // hours are added and the ISO text is cut after the seconds, which gives 11:00:00.
  await desk.getByLabel('截止时间').fill(localTime(Date.now() + HOUR))
  // Two people are asked, so a single submission later makes 50 percent.
  for (const number of ['13800000006', '13800000003']) await desk.getByLabel(new RegExp(number)).check()
  await desk.getByRole('button', { name: '发布' }).click()
  await desk.getByText('任务已发布').waitFor()
  await desk.close()
}

/** Scrolls down until the form shows all of its units. Returns their number. */
async function revealAll(form: Frame, { phone } = manager) {
  // The default phone is looked up at each call, so after a restart it is the new manager's phone.
  await form.locator('section').first().waitFor()
  // The form shows its button for submitting only below the last unit, so the button is the sign
  // that no more units will follow.
  while (!(await form.getByRole('button', { name: '提交' }).count())) {
    await form.evaluate(() => scrollTo(0, document.documentElement.scrollHeight))
    await phone.page.waitForTimeout(50)
  }
  return form.locator('section').count()
}

/**
 * Each choice opens a page or a list above the form, and the next tap has to wait until the form
 * is in front again.
 */
async function answerFirstUnit(form: Frame) {
  const unit = form.locator('section').first()
  await unit.scrollIntoViewIfNeeded()
  await unit.getByRole('button', { name: /复工状态/ }).click()
  await (await manager.phone.view('list')).getByText('部分复工').click()
  await manager.page(FORM)
  await unit.getByRole('button', { name: /已到场工种/ }).click()
  const options = await manager.page('IcSelectList')
  for (const name of ['架子工', '木工']) await options.getByRole('checkbox', { name, exact: true }).click()
  await manager.tapTitleButton('确定')
  await manager.page(FORM)
  await unit.getByRole('button', { name: /复工日期/ }).click()
  // Takes the date that the picker offers.
  await form.getByRole('button', { name: '确认' }).click()
  // Three of the values test how the form treats figures: 130 is limited to 100, 41.6 is cut to 41
  // and not rounded to 42, and 2.50 keeps its last zero.
  await unit.getByLabel('工人返岗率').fill('130')
  await unit.getByLabel('在场工人数').fill('41.6')
  await unit.getByLabel('口罩库存（箱）').fill('2.50')
  await unit.getByLabel('困难与需求').fill('缺塔吊司机')
  await unit.locator('input[type=file]').setInputFiles(photo)
  // The button appears once the form has taken the photo; going on earlier could leave the unit
  // without it.
  await unit.getByRole('button', { name: '查看文件' }).waitFor()
}

/**
 * Explains for all units but the first why they give no figures. Sets the texts by script: typing would take minutes.
 */
const explainOthers = (form: Frame) =>
  form.evaluate(async () => {
    // A unit's fields are drawn only after it has come into view, so this looks again at each
    // frame until the element is there. It has no limit of its own and ends with the test's
    // timeout at the latest.
    const drawn = async <T extends Element>(unit: Element, selector: string) => {
      for (;;) {
        const found = unit.querySelector<T>(selector)
        if (found) return found
        await new Promise(requestAnimationFrame)
      }
    }
    for (const unit of [...document.querySelectorAll('section')].slice(1)) {
      unit.scrollIntoView()
      ;(await drawn<HTMLElement>(unit, 'button:nth-child(2)')).click()
      const explanation = await drawn<HTMLTextAreaElement>(unit, '.long-text textarea')
      explanation.value = '停工'
      // A value set by script raises no event, so without this one the form wouldn't learn of the
      // text.
      explanation.dispatchEvent(new Event('input', { bubbles: true }))
    }
  })

const answers = async (form: Frame) => {
  const unit = form.locator('section').first()
  await unit.scrollIntoViewIfNeeded()
  // Waits for the stored photo, so that the fields aren't read before the unit has been filled
  // from the saved answers.
  await unit.getByRole('button', { name: '查看文件' }).waitFor()
  // Leaves out the file field. The values come in the order of the page: rate, workers, masks,
  // difficulties.
  const typed = await unit
    .locator('input:not([type=file]), textarea')
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
  return [await unit.getByText('架子工,木工').count(), ...typed]
}

/** Closes the form as a phone does that runs out of memory, once the input is stored. */
async function loseForm(form: Frame) {
  // Closing any earlier would lose the input. One row is expected because a single unit has been
  // changed by then.
  await expect
    .poll(() =>
      form.evaluate(async () => {
        return (await window.DBUtils.sql.select('t_local_information_collection_unit')).length
      }),
    )
    .toBe(1)
  // Closes the front page directly. Going back as a user does would bring up a question first, as
  // it does after the failed submission.
  await manager.phone.page.evaluate(() => {
    ;(window as PhoneWindow).phone.stack.front()!.close('none')
  })
}

const toasts = (person: PhoneUser, text: string) => person.phone.waitForToast(text)

/** The number of to-dos on the tab at the bottom. */
const waitingFor = async ({ phone }: PhoneUser) =>
  Number.parseInt(await (await phone.view('footerNav')).getByRole('button', { name: '待办' }).innerText(), 10) || 0

it('a long form survives a lost network and a killed browser, reaches its publisher, and can be corrected', async () => {
  // A tab without a number counts as 0, which is also how it looks before the to-dos have loaded.
  // Waiting for more than 0 keeps this from becoming the number that later counts are compared
  // with.
  await expect.poll(() => waitingFor(manager)).toBeGreaterThan(0)
  const waiting = await waitingFor(manager)
  await publish()
  const todos = await manager.openTodos()
  await expect.poll(() => waitingFor(manager)).toBe(waiting + 1)
  await manager.rows(todos, TASK).click()
  let form = await manager.page(FORM)
  const count = await revealAll(form)
  expect(count).toBeGreaterThan(20)
  await answerFirstUnit(form)
  await explainOthers(form)
  await manager.phone.context.setOffline(true)
  // The submission fails, and nothing of the answers is on the server when the browser is killed.
  // What the form shows afterwards can come only from the phone's folder.
  await form.getByRole('button', { name: '提交' }).click()
  await toasts(manager, '提交失败')
  await manager.phone.goBack()
  await manager.answerDialog('确定')
  await manager.phone.inFront('needHandle')
  await manager.phone.kill()

  manager = new PhoneUser(await TestPhone.start(server.url, { folder: manager.phone.folder }), photo)
  await manager.phone.inFront('console')
  await (await manager.phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
  const mine = await manager.open(MINE)
  await manager.rows(mine, TASK).getByRole('button').click()
  form = await manager.page(FORM)
  await revealAll(form)
  // The 1 stands for the one place that shows both chosen trades; the other values are the typed
  // ones after the form's corrections.
  await expect.poll(() => answers(form)).toEqual([1, '100', '41', '2.50', '缺塔吊司机'])
  await form.getByRole('button', { name: '提交' }).click()
  await manager.phone.inFront(`#/${MINE}`)
  await manager.rows(mine, TASK).waitFor({ state: 'detached' })

  const followed = await publisher.open('collectionIndex')
  await publisher.rows(followed, TASK).filter({ hasText: '50%' }).getByRole('button').click()
  const progress = await publisher.page('IcCollection')
  await progress.getByText('50%').waitFor()
  await publisher.rows(progress, '林远').waitFor()
  // The manager has submitted and the builder hasn't, so one person is left on this tab.
  await progress.getByRole('tab', { name: '未提交(1)' }).click()
  await publisher.rows(progress, '高建军').waitFor()
  await progress.getByRole('button', { name: '查看汇总表' }).click()
  const sheet = await publisher.page('SummarySheet')
  await sheet.getByRole('cell', { name: '架子工,木工' }).waitFor()
  await sheet.getByRole('button', { name: '查看文件' }).click()
  await publisher.phone.inFront('#/pictureView?session=imgList&index=0')
  await publisher.goBack('#/SummarySheet')
  await publisher.goBack('#/IcCollection')

  await mine.getByRole('tab', { name: '我已填报' }).click()
  await manager.rows(mine, TASK).getByRole('button').click()
  const detail = await manager.page('InfoGetTaskDetail')
  await detail.getByText('100%', { exact: true }).waitFor()
  // Withdrawing makes the task open again for the manager but keeps the answers, which the form
  // shows when it is next opened.
  await detail.getByRole('button', { name: '撤回' }).click()
  await manager.answerDialog('确定')
  await manager.phone.inFront(`#/${MINE}`)
  await manager.rows(mine, TASK).waitFor({ state: 'detached' })
  await mine.getByRole('tab', { name: '待我填报' }).click()
  await manager.rows(mine, TASK).waitFor()

  const messages = await manager.open(MESSAGES)
  // Each opening creates a new page, so the shared variable has to be set to its frame; the old
  // one is gone with the closed form.
  const openMessage = async () => {
    await messages.getByText(TASK).first().click()
    form = await manager.page(FORM)
    await revealAll(form)
  }
  await openMessage()
  await expect.poll(() => answers(form)).toEqual([1, '100', '41', '2.50', '缺塔吊司机'])
  await form.getByLabel('在场工人数').first().fill('43')
  await loseForm(form)
  await manager.phone.inFront(`#/${MESSAGES}`)
  await openMessage()
  // The phone's unsent 43 must win over the 41 that was submitted before.
  await expect.poll(() => answers(form)).toEqual([1, '100', '43', '2.50', '缺塔吊司机'])
  await form.getByRole('button', { name: '提交' }).click()
  await manager.phone.inFront(`#/${MESSAGES}`)
  await manager.goBack(`#/${MINE}`)
  // The publisher's phone has stayed on the progress page, and opening the table again must show
  // the corrected figure.
  await progress.getByRole('button', { name: '查看汇总表' }).click()
  await (await publisher.page('SummarySheet')).getByRole('cell', { name: '43', exact: true }).waitFor()
  await manager.goBack('console')
  await manager.rows(await manager.openTodos(), TASK).waitFor({ state: 'detached' })
  // The task is answered again, so the count returns to what it was before the publication.
  await expect.poll(() => waitingFor(manager)).toBe(waiting)
})

it('a user who has missed the deadline can still say that no unit is his, and take this back', async () => {
  await builder.rows(await builder.openTodos(), TASK).waitFor()
  // The deadline lies an hour after the publication, so 1.1 hours from now is at least six minutes
  // past it. Only the date is faked: the waits in the test still need real timers.
  vi.useFakeTimers({ now: Date.now() + 1.1 * HOUR, toFake: ['Date'] })
  // Leaves the to-dos and opens them again, so that the list is loaded with the deadline already
  // over.
  await (await builder.phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
  await builder.rows(await builder.openTodos(), TASK).waitFor({ state: 'detached' })
  const mine = await builder.open(MINE)
  await mine.getByRole('tab', { name: '已过期任务' }).click()
  await builder.rows(mine, TASK).getByRole('button').click()
  const form = await builder.page(FORM)
  await revealAll(form, builder)
  // The list of units is taken once, so all of them must have been revealed before, or the later
  // ones would stay without an answer.
  for (const unit of await form.locator('section').all()) {
    await unit.scrollIntoViewIfNeeded()
    await unit.getByRole('button', { name: '不负责该项目' }).click()
  }
  await form.getByRole('button', { name: '提交' }).click()
  await builder.phone.inFront(`#/${MINE}`)
  await mine.getByRole('tab', { name: '我已填报' }).click()
  await builder.rows(mine, TASK).getByRole('button').click()
  const detail = await builder.page('InfoGetTaskDetail')
  // Declining every unit still counts as an answer, and the detail page says so in place of
  // figures.
  await detail.getByText('您已填报：不负责任何单位').waitFor()
  await detail.getByRole('button', { name: '撤回' }).click()
  await builder.answerDialog('确定')
  await builder.phone.inFront(`#/${MINE}`)
  // After the deadline a withdrawn task returns to the expired ones; before it, the manager's went
  // back to those still to be filled in.
  await mine.getByRole('tab', { name: '已过期任务' }).click()
  await builder.rows(mine, TASK).waitFor()
})
