import type { Frame } from 'playwright-core'
import { expect } from 'vitest'
import { PhoneUser } from './person'
import type { PhoneWindow } from './phoneWindow'

const BATCH = 'specialInspection'
const FORM = 'inspectionProblemAdd'
const RECORD = 'ProjectProblemsDetail'
const STEP = 'projectProblemsCommunicate'

/** A user who carries out a special inspection, or works on the problems that it found. */
export class InspectionUser extends PhoneUser {
  /** Creates a batch of inspections with a colleague as second inspector, and opens it. */
  async createBatch({ manager, colleague }: { manager: string; colleague: string }) {
    await (await this.open('inspectionBatchList')).getByRole('button', { name: '新增巡检批次' }).click()
    await this.choosePerson('inspectionBatchAdd', '项目经理', manager)
    const form = await this.page('inspectionBatchAdd')
    await form.getByRole('button', { name: '模板' }).click()
    await (await this.phone.view('list')).getByText('质量安全综合检查').click()
    await this.page('inspectionBatchAdd')
    await form.getByRole('button', { name: '检查人' }).click()
    await (await this.page('onlinePeopleSelect')).getByText(colleague, { exact: true }).first().click()
    await this.tapTitleButton('提交')
    await this.page('inspectionBatchAdd')
    await this.tapTitleButton('提交')
    return this.page(BATCH)
  }

  /** Synchronises from any page, and waits until the synchronisation page has closed. */
  async synchroniseAll() {
    await this.phone.open('console/synchronization')
    await this.answerDialog('立即同步')
    await this.phone.page.waitForFunction(
      () =>
        !(window as PhoneWindow).phone.stack.views.some(({ address }) => address.includes('console/synchronization')),
    )
  }

  /** Opens the problems of the newest batch that concerns the user. */
  async openProblems() {
    const batches = await this.open('specialCheckBatchList')
    await batches.getByRole('listitem').first().click()
    return this.page('specialCheckProblemList')
  }

  /** Assigns the ticked problems to a company, with a person who rectifies them and one who checks them again. */
  async assign(unit: string, rectifier: string, retester: string) {
    const list = await this.page('specialCheckProblemList')
    await list.getByRole('button', { name: '问题指派' }).click()
    const form = await this.page('specialCheckAssign')
    await form.getByRole('button', { name: '责任单位' }).click()
    await (await this.page('companyPage')).getByText(unit, { exact: true }).first().click()
    await (await this.page('onlinePeopleSelect')).getByText(rectifier, { exact: true }).first().click()
    await this.choosePerson('specialCheckAssign', '复验人', retester)
    await this.tapTitleButton('提交')
    await this.page('specialCheckProblemList')
  }

  /** Opens the project's newest batch: with "开始巡检" its check items, with "问题列表" its problems. */
  async openBatch(action: '开始巡检' | '问题列表' = '开始巡检') {
    const list = await this.open('inspectionBatchList')
    await list.getByRole('button', { name: action }).first().click()
    return this.page(action === '开始巡检' ? BATCH : 'inspectionProblemList')
  }

  /** Fills in and sends the form for a new problem, which is in front. */
  async describe(text: string) {
    const form = await this.page(FORM)
    await form.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(this.photo)
    await (await this.page('cameraDoodle')).getByText('确定').click()
    await this.page(FORM)
    await form.getByPlaceholder('问题补充').fill(text)
    await this.tapTitleButton('提交')
  }

  /** Expects the batch's page to show this number of problems beside the check item. */
  expectCount = (page: Frame, item: string, count: number) =>
    expect
      .poll(() => page.getByRole('listitem').filter({ hasText: item }).last().innerText())
      .toContain(`${count}个问题`)

  /** The tab that shows this name and number of problems. */
  tab = (page: Frame, name: string, count: number) =>
    page.getByRole('tab', { name: new RegExp(`^${name}\\s*\\(${count}\\)$`) })

  /** Opens the form for an action of the problem in front. */
  async begin(action: string) {
    await (await this.page(RECORD)).getByRole('button', { name: action, exact: true }).click()
    return this.page(STEP)
  }

  /** Sends the open form and returns to the problem, even if the server wasn't reached. */
  async sendStep() {
    // Ends the typing with a tap beside the field: a tap on the button would only do that, and send nothing.
    await (await this.page(STEP)).getByText('照片', { exact: true }).click()
    await this.phone.page.waitForTimeout(600)
    await this.tapTitleButton('提交')
    // The phone asks about mobile data before the first upload.
    await this.phone.inFront('dialog', `#/${RECORD}`)
    if (await this.phone.page.evaluate(() => (window as PhoneWindow).phone.stack.front()!.address.includes('dialog'))) {
      await this.answerDialog('立即上传')
    }
    return this.page(RECORD)
  }

  /** Fills in and sends the form for an action, and waits for its text in the problem's history. */
  async say(action: string, text: string, photo = false) {
    const form = await this.begin(action)
    await form.getByRole('textbox').fill(text)
    if (photo) await this.addPhoto(form.locator('.pic-add'), STEP)
    await (await this.sendStep()).getByText(text).waitFor()
    // Waits until the loading layer has gone: it would take the next press of the back key.
    await this.page(RECORD)
  }
}
