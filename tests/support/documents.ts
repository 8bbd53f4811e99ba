import type { Frame } from 'playwright-core'
import type { TestPhone } from './site'

/** What people tap while a document goes from one to the other until it is approved. */
export class Documents {
  constructor(readonly phone: TestPhone) {}

  async page(route: string): Promise<Frame> {
    await this.phone.inFront(`#/${route}`)
    return this.phone.view(`#/${route}`)
  }

  async goBack(to: string) {
    await this.phone.page.goBack()
    await this.phone.inFront(to)
  }

  /** The button at the right end of the title bar. */
  readonly confirm = (name: string) => this.phone.page.getByRole('button', { name, exact: true }).last().click()

  /** Fills in a field by its label. */
  async type(form: Frame, label: string, text: string) {
    await form.locator('.van-field, .long-text').filter({ hasText: label }).locator('input, textarea').first().fill(text)
  }

  async pick(form: Frame, cell: string | RegExp, text: string) {
    await form.getByRole('button', { name: cell }).first().click()
    await this.fromList(text)
  }

  /** An entry of the list that has opened over the page. */
  readonly fromList = async (text: string) => (await this.phone.view('list')).getByText(text, { exact: true }).click()

  async takeToday(form: Frame, cell: string) {
    await form.getByRole('button', { name: cell }).click()
    await form.locator('.van-popup:visible .van-picker__confirm').click()
  }

  async pickPerson(form: Frame, route: string, cell: string, name: string) {
    await form.getByRole('button', { name: cell }).first().click()
    const picker = await this.page('onlinePeopleSelect')
    await picker.getByText(name, { exact: true }).first().click()
    await this.page(route)
  }

  async takePhoto(form: Frame, route: string, photo: string) {
    const grid = form.locator('.pic-add')
    await grid.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(photo)
    await grid.getByRole('button', { name: '第1张', exact: true }).waitFor()
    await this.page(route)
  }

  /** The document among those that wait for this person. */
  async openWaiting(name: string, route: string) {
    await this.phone.open('businessApproval')
    const list = await this.page('businessApproval')
    await list.getByRole('listitem').filter({ hasText: name }).first().click()
    return this.page(route)
  }

  /** Approves the document in front, or sends it back to somebody. */
  async decide(route: string, action: string, backTo?: string) {
    await (await this.page(route)).getByRole('button', { name: action, exact: true }).click()
    const opinion = await this.page('communicate')
    if (backTo) await this.pick(opinion, '选择驳回节点', backTo)
    await opinion.getByRole('button', { name: '提交' }).click()
    await this.page(route)
    await (await this.phone.view(`#/${route}`)).getByRole('button', { name: action, exact: true }).waitFor({ state: 'detached' })
  }
}
