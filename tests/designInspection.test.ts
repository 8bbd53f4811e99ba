import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { expect, it, onTestFinished } from 'vitest'
import { sampleId } from '../server/company/records'
import type { DesignOverview } from '../src/services/designFigures'
import type { DesignStatusCount } from '../src/services/designInspection/lists'
import { PhoneUser } from './support/person'
import { writePhoto } from './support/photo'
import { type RequestSender, signInWithoutPhone } from './support/requests'
import { startSite, TestPhone } from './support/site'

const [LIST, FORM, RECORD, STEP] = ['designInspection', 'dsProblemAdd', 'dsProblemDetail', 'dsProblemCommunicate']
const [OWN, COMPANY] = ['designCheckingIndex', 'companyDsList']
const [CABINET, DOOR, CEILING] = ['玄关柜挡住配电箱', '主卧门正对卫生间门', '人防区层高富余 400 mm'] as const
const BATCH = sampleId('current design batch')

class Inspector extends PhoneUser {
  constructor(
    phone: TestPhone,
    photo: string,
    readonly ask: RequestSender,
  ) {
    super(phone, photo)
  }

  /** Goes back once no loading layer covers the page: it would take the press of the back key. */
  async leave(route: string, to: string) {
    await this.page(route)
    await this.goBack(to)
  }

  async openBatch() {
    await (await this.open('designInspectionBatch')).getByRole('listitem').first().click()
    return this.page(LIST)
  }

  async draw() {
    const { mouse } = this.phone.page
    await (await this.page('cameraDoodle')).locator('canvas').waitFor()
    await mouse.move(120, 350)
    await mouse.down()
    await mouse.move(300, 380, { steps: 3 })
    await mouse.up()
    await (await this.page('cameraDoodle')).getByText('确定', { exact: true }).click()
    return this.page(FORM)
  }

  async photograph(form: Frame) {
    await form.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(this.photo)
    return this.draw()
  }

  /** Fills in the form for a problem, with choices from the data that the phone stores. */
  async describe(text: string) {
    const form = await this.page(FORM)
    const cell = (name: string) => form.getByRole('button', { name }).first()
    await this.photograph(form)
    await cell('部位').click()
    await (await this.page('selectPositionCheckList')).getByText('样板房').click()
    await this.page(FORM)
    await cell('问题属性').locator('.van-cell__value').click()
    const items = await this.page('selectInspectionCheckList')
    await items.getByPlaceholder('搜索').fill('精装与')
    await items.getByText('精装与机电交圈').click()
    await this.page(FORM)
    await form.getByText('设计问题-设计交圈-精装与机电交圈').waitFor()
    await cell('本次是否整改').click()
    await (await this.phone.view('list')).getByText('必改').click()
    await this.page(FORM)
    await form.getByPlaceholder('请输入问题描述').fill(text)
    await form.getByPlaceholder('请输入解决方案').fill('柜体后退')
    await this.choosePerson(FORM, '主责人', '高建军')
    await this.choosePerson(FORM, '复验人', '林远')
    return form
  }

  /** Expects to-dos and unread messages for these of the three problems alone, and a tab that counts all to-dos. */
  async expectTurns(texts: readonly string[]) {
    const list = await this.openTodos()
    const { PostContent: count } = await this.ask<number>('UserTask/GetMyCount', { Status: 1 })
    await (
      await this.phone.view('footerNav')
    )
      .getByRole('button')
      .filter({ hasText: new RegExp(`^\\s*${count || ''}\\s*待办`) })
      .waitFor()
    for (const text of [CABINET, DOOR, CEILING]) {
      await expect.poll(() => this.rows(list, text).count()).toBe(Number(texts.includes(text)))
    }
    await expect
      .poll(() =>
        list
          .evaluate(async () => {
            return (await window.DBUtils.sql.select<{ MsgContent: string }>('t_messages', { ISRead: false })).map(
              ({ MsgContent }) => MsgContent,
            )
          })
          .then((unread) => texts.filter((text) => unread.some((message) => message.includes(text)))),
      )
      .toEqual(texts)
  }

  async openTodo(text: string) {
    await this.rows(await this.openTodos(), text)
      .first()
      .click()
    return this.page(RECORD)
  }

  /** Opens the form for an action of the problem in front and fills it in, but doesn't send it. */
  async write(action: string, text: string, withPhoto = false) {
    await this.tapAction(RECORD, action)
    const form = await this.page(STEP)
    await form.getByRole('textbox').fill(text)
    if (withPhoto) await this.addPhoto(form.locator('.pic-add'), STEP)
    return form
  }

  /**
   * Fills in and sends the form for an action, waits for its text in the problem's history, and returns to the page that
   * has opened the problem.
   */
  async say(action: string, text: string, { withPhoto = false, opener = 'needHandle' } = {}) {
    const form = await this.write(action, text, withPhoto)
    await form.getByRole('button', { name: '提交' }).click()
    await (await this.page(RECORD)).getByText(text).waitFor()
    await this.leave(RECORD, opener)
  }

  /** Hands the ticked problems to a person of another firm. */
  async transfer(firm: string, person: string) {
    await (await this.page(LIST)).getByRole('button', { name: '转派责任单位' }).click()
    const form = await this.page('dsProblemsAssigned')
    await form.getByRole('button', { name: '分期项目' }).click()
    const projects = await this.page('console/selectProject')
    await projects.getByText('华东区域').click()
    await projects.getByText('滨江澜庭').first().click()
    await (await this.page('companyPage')).getByText(firm).click()
    await (await this.page('onlinePeopleSelect')).getByText(person, { exact: true }).first().click()
    await this.page('dsProblemsAssigned')
    await this.tapTitleButton('提交')
    return this.page(LIST)
  }
}

async function team(...numbers: string[]) {
  const server = await startSite()
  onTestFinished(() => server.close())
  const people = await Promise.all(
    numbers.map(async (number) => {
      const phone = await TestPhone.signedIn(server, number)
      const photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 })
      return new Inspector(phone, photo, await signInWithoutPhone(server.url, number))
    }),
  )
  onTestFinished(() => Promise.all(people.map(({ phone }) => phone.close())).then(() => undefined))
  return { server, people: people as [Inspector, Inspector, Inspector, Inspector] }
}

it('a design problem from a draft is released, rectified, refused and closed, and all counts agree after each step', async () => {
  const { server, people } = await team('13800000006', '13800000001', '13800000003', '13800000004')
  let [manager] = people
  const [, releaser, principal, foreman] = people
  const countAll = async () =>
    (
      await manager.ask<DesignOverview>('DesignInspectionRegionDataView/GetGeneralDesc', {
        StartTime: null,
        EndTime: null,
      })
    ).PostContent.CheckProblemNumber
  const elsewhere = (await countAll()) - 9

  /** Expects these problems as to-dos of each user, and these numbers of problems in the four states of the batch. */
  async function expectEverywhere(
    turns: Map<Inspector, string[]>,
    [unassigned, open, rectified, closed]: [number, number, number, number],
  ) {
    const { PostContent: groups } = await manager.ask<DesignStatusCount[]>(
      'DesignInspectionCheckProblem/GetStatusGroup',
      {
        DesignInspectionBatchID: BATCH,
      },
    )
    expect(Object.fromEntries(groups.map(({ int1, int2 }) => [int1, int2]))).toEqual({
      4: unassigned,
      1: open,
      2: rectified,
      3: closed,
    })
    expect(await countAll()).toBe(elsewhere + unassigned + open + rectified + closed)
    await Promise.all([manager, principal, foreman].map((person) => person.expectTurns(turns.get(person) ?? [])))
  }

  await manager.phone.context.setOffline(true)
  await (await manager.openBatch()).getByRole('button', { name: '新增问题' }).click()
  const form = await manager.describe(CABINET)
  await manager.tapTitleButton('提交')
  await manager.phone.waitForToast('提交失败')
  await form.getByRole('button', { name: '暂存草稿' }).click()
  await manager.page(LIST)
  const { folder } = manager.phone
  await manager.phone.kill()
  const phone = await TestPhone.start(server.url, { folder })
  manager = new Inspector(phone, join(folder, 'photo.jpg'), manager.ask)
  people[0] = manager
  await phone.inFront('console')
  await (await manager.open('draftList')).getByText(CABINET).click()
  await (await manager.page(FORM)).getByRole('button', { name: '第1张', exact: true }).waitFor()
  await manager.tapTitleButton('提交')
  await manager.leave('draftList', 'console')
  await expectEverywhere(new Map(), [4, 4, 1, 1])

  const list = await releaser.openBatch()
  await list.getByRole('tab', { name: '待指派' }).click()
  await releaser.rows(list, CABINET).click()
  const correction = await releaser.page(FORM)
  await correction.getByPlaceholder('请输入解决方案').fill('配电箱移位')
  await correction.getByRole('button', { name: '第1张', exact: true }).click()
  await releaser.draw()
  await releaser.tapTitleButton('提交')
  await releaser.page(LIST)
  for (const text of [CABINET, DOOR, CEILING]) await releaser.rows(list, text).getByRole('checkbox').click()
  await list.getByRole('button', { name: '审核发布' }).click()
  await releaser.answerDialog('确定')
  await releaser.rows(list, CABINET).waitFor({ state: 'detached' })
  await expect.poll(() => releaser.rows(list, '待指派').count()).toBe(1)
  await expectEverywhere(new Map([[principal, [CABINET, DOOR, CEILING]]]), [1, 7, 1, 1])

  const record = await principal.openTodo(CABINET)
  await record.getByText('配电箱移位').waitFor()
  await expect.poll(() => record.getByRole('button', { name: '第1张', exact: true }).count()).toBe(1)
  await principal.say('整改回复', '已移位', { withPhoto: true })
  const handedOver = await principal.openTodo(DOOR)
  await principal.tapAction(RECORD, '批量转派')
  const own = await principal.page(LIST)
  for (const text of [DOOR, CEILING]) await principal.rows(own, text).getByRole('checkbox').click()
  await principal.transfer('澄湾机电安装有限公司', '田小满')
  await principal.rows(own, DOOR).getByRole('checkbox').waitFor({ state: 'detached' })
  await principal.leave(LIST, `#/${RECORD}`)
  await handedOver.getByText('主责人由高建军变更为田小满').waitFor()
  await handedOver.getByRole('button', { name: '整改回复' }).waitFor({ state: 'detached' })
  await principal.leave(RECORD, 'needHandle')
  await expectEverywhere(
    new Map([
      [manager, [CABINET]],
      [foreman, [DOOR, CEILING]],
    ]),
    [1, 6, 2, 1],
  )

  async function answerAgain() {
    await manager.openTodo(CABINET)
    await manager.say('不同意销项', '箱门仍打不开')
    await principal.synchronise('needHandle')
    const waiting = await principal.open(OWN)
    await principal.rows(waiting, CABINET).click()
    expect(await principal.rows(waiting, DOOR).count()).toBe(0)
    await principal.say('整改回复', '箱门已改向', { withPhoto: true, opener: OWN })
    await principal.rows(waiting, CABINET).waitFor({ state: 'detached' })
    await principal.leave(OWN, 'needHandle')
  }
  // The manager voids this problem before the foreman sends his reply. The foreman's text must stay in the form.
  const answerLate = () => foreman.openTodo(DOOR).then(() => foreman.write('整改回复', '门已移位', true))
  const [late] = await Promise.all([answerLate(), answerAgain()])
  await manager.openTodo(CABINET)
  await manager.say('同意销项', '复查合格')
  const view = await manager.open(`${COMPANY}?DesignInspectionBatchID=${BATCH}`)
  await view.getByRole('tab', { name: /^待整改\s*\(6\)$/ }).waitFor()
  await manager.rows(view, DOOR).click()
  await manager.say('作废问题', '重复登记', { opener: COMPANY })
  await view.getByRole('tab', { name: /^待整改\s*\(5\)$/ }).waitFor()
  await view.getByText('整改完成率：22.22%').waitFor()
  await manager.leave(COMPANY, 'needHandle')
  await late.getByRole('button', { name: '提交' }).click()
  await foreman.phone.waitForToast(/林远已于.*作废问题/)
  await expect.poll(() => late.getByRole('textbox').inputValue()).toBe('门已移位')
  await expect.poll(() => late.getByRole('button', { name: '第1张', exact: true }).count()).toBe(1)
  await foreman.phone.goBack()
  await foreman.answerDialog('继续退出')
  await (await foreman.page(RECORD)).getByText('已作废').waitFor()
  await foreman.leave(RECORD, 'needHandle')
  await expectEverywhere(new Map([[foreman, [CEILING]]]), [1, 5, 1, 2])

  // The statistics must show the same numbers.
  const summary = await releaser.open(`dsSummaryStatistics?DesignInspectionBatchID=${BATCH}`)
  await summary.getByRole('definition').getByText('22.22%').waitFor()
})
