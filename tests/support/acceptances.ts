import type { Frame } from 'playwright-core'
import type { TestPhone } from './site'

/** What people tap while they apply for the acceptance of finished work, and decide on it. */
export class Acceptances {
  constructor(readonly phone: TestPhone, private readonly photo: string) {}

  async page(route: string): Promise<Frame> {
    await this.phone.inFront(`#/${route}`)
    return this.phone.view(`#/${route}`)
  }

  async goBack(to: string) {
    await this.phone.page.goBack()
    await this.phone.inFront(to)
  }

  /** Opens the places of a process item. */
  async choosePlaces(...item: string[]) {
    await this.phone.open('selectTree')
    const tree = await this.page('selectTree')
    for (const text of item) await tree.getByText(text, { exact: true }).click()
    return this.page('selectParts')
  }

  /** With a photo for the check point at this place on the form. */
  async takePhoto(point: number) {
    const form = await this.page('acceptance')
    const box = form.locator('section').nth(point)
    // Below them stand those of earlier rounds.
    const own = box.locator('.pic-add').first()
    const before = await own.getByRole('button', { name: /^第\d+张$/ }).count()
    await own.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(this.photo)
    await own.getByRole('button', { name: `第${before + 1}张`, exact: true }).waitFor()
    await this.phone.inFront('#/acceptance')
    return box
  }

  async choosePerson(cell: string, name: string) {
    const form = await this.page('acceptance')
    await form.getByRole('button', { name: cell }).first().click()
    await this.phone.inFront('eopleSelect')
    const picker = await this.phone.view('eopleSelect')
    await picker.getByText(name, { exact: true }).first().click()
    await this.phone.inFront('#/acceptance')
  }

  /** A button of the form, wherever it stands. */
  async press(action: string) {
    const form = await this.page('acceptance')
    const button = form.getByRole('button', { name: action, exact: true })
    if (await button.count()) return button.click()
    await form.getByRole('button', { name: '更多操作' }).click()
    await (await this.phone.view('meunList')).getByText(action, { exact: true }).click()
  }

  async todos() {
    await (await this.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
    await this.phone.inFront('needHandle')
    return this.phone.view('needHandle')
  }

  async openTodo(text: string) {
    await (await this.todos()).getByRole('listitem').filter({ hasText: text }).first().click()
    return this.page('acceptance')
  }

  /** From the workbench. */
  async synchronise() {
    await this.phone.open('console/synchronization')
    await (await this.phone.view('dialog')).getByRole('button', { name: '立即同步' }).click()
    await this.phone.inFront('#/index')
  }
}
