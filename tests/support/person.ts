import type { Frame, Locator } from 'playwright-core'
import type { TestPhone } from './site'

/** Somebody with a phone, and what people do on many pages. */
export class Person {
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

  /** Waits until the list of this page has loaded: what it doesn't show then isn't there. */
  async loaded(page: Frame) {
    await page.locator('.list-frame[aria-busy=false]').waitFor()
    return page
  }

  rows = (page: Frame, text: string) => page.getByRole('listitem').filter({ hasText: text })

  /** The to-do tab as the user finds it when he goes there. */
  async todos() {
    await (await this.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
    await this.phone.inFront('needHandle')
    return this.loaded(await this.phone.view('needHandle'))
  }

  /** From the workbench. While it synchronises, which may begin at any moment, the project stays. */
  async openProjects(current: string): Promise<Frame> {
    const workbench = await this.phone.view('console')
    for (let isRefused = true; isRefused;) {
      await workbench.getByRole('button', { name: '数据同步', exact: true }).waitFor()
      await workbench.getByRole('button', { name: current }).click()
      isRefused = await Promise.race([
        this.phone.hears('正在执行同步，请稍后').then(() => true),
        this.phone.inFront('#/console/selectProject').then(() => false),
      ])
    }
    return this.page('console/selectProject')
  }

  /** Takes a photo for this grid, on the page that is in front. */
  async addPhoto(grid: Locator, route: string, photo = this.photo) {
    const before = await grid.getByRole('button', { name: /^第\d+张$/ }).count()
    await grid.getByRole('button', { name: '添加', exact: true }).click()
    const camera = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('meunList')).getByText('拍摄').click()
    await (await camera).setFiles(photo)
    await grid.getByRole('button', { name: `第${before + 1}张`, exact: true }).waitFor()
    await this.phone.inFront(`#/${route}`)
  }

  /** An action of the record on this page, wherever it stands. */
  async act(route: string, action: string) {
    const page = await this.page(route)
    const button = page.getByRole('button', { name: action, exact: true })
    const menu = page.getByRole('button', { name: '更多操作' })
    // They come together, once the record has loaded.
    await button.or(menu).first().waitFor()
    if (await button.count()) return button.click()
    await menu.click()
    await (await this.phone.view('meunList')).getByText(action, { exact: true }).click()
  }

  /** The button at the right end of the title bar. */
  confirm = (name: string) => this.phone.page.getByRole('button', { name, exact: true }).last().click()

  async answer(button: string) {
    await (await this.phone.view('dialog')).getByRole('button', { name: button, exact: true }).click()
  }

  /** Chooses somebody for the cell of a form. */
  async choosePerson(route: string, cell: string, name: string) {
    await (await this.page(route)).getByRole('button', { name: cell }).first().click()
    await this.phone.inFront('eopleSelect')
    await (await this.phone.view('eopleSelect')).getByText(name, { exact: true }).first().click()
    await this.phone.inFront(`#/${route}`)
  }

  async synchronise(from = '#/index') {
    await this.phone.open('console/synchronization')
    await this.answer('立即同步')
    await this.phone.inFront(from)
  }
}
