import type { Frame, Locator } from 'playwright-core'
import type { TestPhone } from './site'

/** A user with a phone, and the actions that many pages have in common. */
export class PhoneUser {
  constructor(
    readonly phone: TestPhone,
    protected readonly photo = '',
  ) {}

  async page(route: string): Promise<Frame> {
    await this.phone.inFront(`#/${route}`)
    return this.phone.view(`#/${route}`)
  }

  async open(route: string): Promise<Frame> {
    await this.phone.open(route)
    return this.page(route)
  }

  async goBack(to: string) {
    await this.phone.goBack()
    await this.phone.inFront(to)
  }

  /** Waits until the page's list has loaded. Only then can a test conclude that a row is missing. */
  async waitForList(page: Frame) {
    await page.locator('.list-frame[aria-busy=false]').waitFor()
    return page
  }

  rows = (page: Frame, text: string) => page.getByRole('listitem').filter({ hasText: text })

  /** Opens the to-do tab, and waits for its list. */
  async openTodos() {
    await (await this.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
    await this.phone.inFront('needHandle')
    return this.waitForList(await this.phone.view('needHandle'))
  }

  /**
   * Opens the project chooser from the workbench. Tries again if a synchronisation runs: the project can't change then.
   */
  async openProjects(current: string): Promise<Frame> {
    const workbench = await this.phone.view('console')
    for (let isRefused = true; isRefused;) {
      await workbench.getByRole('button', { name: '数据同步', exact: true }).waitFor()
      await workbench.getByRole('button', { name: current }).click()
      isRefused = await Promise.race([
        this.phone.waitForToast('正在执行同步，请稍后').then(() => true),
        this.phone.inFront('#/console/selectProject').then(() => false),
      ])
    }
    return this.page('console/selectProject')
  }

  /** Takes a photo for a photo grid of the page in front. */
  async addPhoto(grid: Locator, route: string, photo = this.photo) {
    const before = await grid.getByRole('button', { name: /^第\d+张$/ }).count()
    await grid.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(photo)
    await grid.getByRole('button', { name: `第${before + 1}张`, exact: true }).waitFor()
    await this.phone.inFront(`#/${route}`)
  }

  /** Taps an action of the record, which has a button of its own or is an entry of the menu "更多操作". */
  async tapAction(route: string, action: string) {
    const page = await this.page(route)
    const button = page.getByRole('button', { name: action, exact: true })
    const menu = page.getByRole('button', { name: '更多操作' })
    // Buttons and menu appear together, once the record has loaded.
    await button.or(menu).first().waitFor()
    if (await button.count()) return button.click()
    await menu.click()
    await (await this.phone.view('meunList')).getByText(action, { exact: true }).click()
  }

  /** Taps the button at the right end of the title bar. */
  tapTitleButton = (name: string) => this.phone.page.getByRole('button', { name, exact: true }).last().click()

  async answerDialog(button: string) {
    await (await this.phone.view('dialog')).getByRole('button', { name: button, exact: true }).click()
  }

  /** Chooses a person for a field of the form. */
  async choosePerson(route: string, cell: string, name: string) {
    await (await this.page(route)).getByRole('button', { name: cell }).first().click()
    await this.phone.inFront('eopleSelect')
    await (await this.phone.view('eopleSelect')).getByText(name, { exact: true }).first().click()
    await this.phone.inFront(`#/${route}`)
  }

  async synchronise(from = '#/index') {
    await this.phone.open('console/synchronization')
    await this.answerDialog('立即同步')
    await this.phone.inFront(from)
  }
}
