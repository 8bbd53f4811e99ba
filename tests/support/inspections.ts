import type { Frame } from 'playwright-core'
import { expect } from 'vitest'
import { Person } from './person'
import type { PhoneWindow } from './phoneWindow'

const BATCH = 'specialInspection'
const FORM = 'inspectionProblemAdd'
const RECORD = 'ProjectProblemsDetail'
const STEP = 'projectProblemsCommunicate'

/** What people tap around a special inspection and its problems. */
export class Inspections extends Person {
  /** Together with a colleague, by the ordinary template; the batch opens. */
  async createBatch({ manager, colleague }: { manager: string; colleague: string }) {
    await (await this.open('inspectionBatchList')).getByRole('button', { name: '新增巡检批次' }).click()
    await this.choosePerson('inspectionBatchAdd', '项目经理', manager)
    const form = await this.page('inspectionBatchAdd')
    await form.getByRole('button', { name: '模板' }).click()
    await (await this.phone.view('list')).getByText('质量安全综合检查').click()
    await this.page('inspectionBatchAdd')
    await form.getByRole('button', { name: '检查人' }).click()
    await (await this.page('onlinePeopleSelect')).getByText(colleague, { exact: true }).first().click()
    await this.confirm('提交')
    await this.page('inspectionBatchAdd')
    await this.confirm('提交')
    return this.page(BATCH)
  }

  /** From wherever he is. */
  async synchroniseAll() {
    await this.phone.open('console/synchronization')
    await this.answer('立即同步')
    await this.phone.page.waitForFunction(
      () =>
        !(window as PhoneWindow).phone.stack.views.some(({ address }) => address.includes('console/synchronization')),
    )
  }

  /** Those of the newest batch that concerns the user. */
  async openProblems() {
    const batches = await this.open('specialCheckBatchList')
    await batches.getByRole('listitem').first().click()
    return this.page('specialCheckProblemList')
  }

  /** The ticked ones. */
  async assign(unit: string, rectifier: string, retester: string) {
    const list = await this.page('specialCheckProblemList')
    await list.getByRole('button', { name: '问题指派' }).click()
    const form = await this.page('specialCheckAssign')
    await form.getByRole('button', { name: '责任单位' }).click()
    await (await this.page('companyPage')).getByText(unit, { exact: true }).first().click()
    await (await this.page('onlinePeopleSelect')).getByText(rectifier, { exact: true }).first().click()
    await this.choosePerson('specialCheckAssign', '复验人', retester)
    await this.confirm('提交')
    await this.page('specialCheckProblemList')
  }

  /** The newest one of the project. */
  async openBatch(action: '开始巡检' | '问题列表' = '开始巡检') {
    const list = await this.open('inspectionBatchList')
    await list.getByRole('button', { name: action }).first().click()
    return this.page(action === '开始巡检' ? BATCH : 'inspectionProblemList')
  }

  /** Fills in the form of a problem, which is in front. */
  async describe(text: string) {
    const form = await this.page(FORM)
    await form.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(this.photo)
    await (await this.page('cameraDoodle')).getByText('确定').click()
    await this.page(FORM)
    await form.getByPlaceholder('问题补充').fill(text)
    await this.confirm('提交')
  }

  /** How many problems the batch's page counts on the item. */
  expectCount = (page: Frame, item: string, count: number) =>
    expect
      .poll(() => page.getByRole('listitem').filter({ hasText: item }).last().innerText())
      .toContain(`${count}个问题`)

  /** With the count that stands under its name. */
  tab = (page: Frame, name: string, count: number) =>
    page.getByRole('tab', { name: new RegExp(`^${name}\\s*\\(${count}\\)$`) })

  /** Opens the form of a step from the record in front. */
  async begin(action: string) {
    await (await this.page(RECORD)).getByRole('button', { name: action, exact: true }).click()
    return this.page(STEP)
  }

  /** Sends what the form holds; whatever comes of it, the record is in front again. */
  async sendStep() {
    // A tap that only ends the typing sends nothing.
    await (await this.page(STEP)).getByText('照片', { exact: true }).click()
    await this.phone.page.waitForTimeout(600)
    await this.confirm('提交')
    // The first time, the phone asks about mobile data.
    await this.phone.inFront('dialog', `#/${RECORD}`)
    if (await this.phone.page.evaluate(() => (window as PhoneWindow).phone.stack.front()!.address.includes('dialog'))) {
      await this.answer('立即上传')
    }
    return this.page(RECORD)
  }

  /** Says something to the problem, and sees it in the record. */
  async say(action: string, text: string, photo = false) {
    const form = await this.begin(action)
    await form.getByRole('textbox').fill(text)
    if (photo) await this.addPhoto(form.locator('.pic-add'), STEP)
    await (await this.sendStep()).getByText(text).waitFor()
    // A slow answer was waited for under a layer, which takes the back key.
    await this.page(RECORD)
  }
}
