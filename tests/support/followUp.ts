import type { Frame } from 'playwright-core'
import type { TestPhone } from './site'

/** What a user taps while he follows a problem that others know, too. */
export class FollowUp {
  constructor(readonly phone: TestPhone, private readonly photo: string) {}

  private async pageInFront(route: string) {
    await this.phone.inFront(`#/${route}`)
    return this.phone.view(`#/${route}`)
  }

  rows = (page: Frame, text: string) => page.getByRole('listitem').filter({ hasText: text })

  /** The to-do tab as the user finds it when he goes there. */
  async todos() {
    await (await this.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
    await this.phone.inFront('needHandle')
    return this.phone.view('needHandle')
  }

  async goBack(to: string) {
    await this.phone.page.goBack()
    await this.phone.inFront(to)
  }

  async open(page: Frame, text: string) {
    await this.rows(page, text).first().click()
    return this.pageInFront('checkProblemDetail')
  }

  openTodo = async (text: string) => this.open(await this.todos(), text)

  async openInList(text: string) {
    await this.phone.open('fieldInspection')
    return this.open(await this.phone.view('#/fieldInspection'), text)
  }

  /** An action that stands in the menu of the record. */
  async choose(action: string) {
    await (await this.pageInFront('checkProblemDetail')).getByRole('button', { name: '更多操作' }).click()
    await (await this.phone.view('meunList')).getByText(action, { exact: true }).click()
  }

  /** Fills in the form that a step has opened. */
  async write(route: 'problemChildCommit' | 'problemCommunicate', text: string, withPhoto = false) {
    const form = await this.pageInFront(route)
    await form.getByRole('textbox').fill(text)
    if (withPhoto) {
      await form.getByRole('button', { name: '添加', exact: true }).click()
      const camera = this.phone.page.waitForEvent('filechooser')
      await (await this.phone.view('meunList')).getByText('拍摄').click()
      await (await camera).setFiles(this.photo)
      await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
    }
    return form
  }

  /** Sends it, sees it in the record, and goes back to where the record was opened. */
  async say(text: string, withPhoto = false) {
    const form = await this.write('problemChildCommit', text, withPhoto)
    await form.getByRole('button', { name: '提交' }).click()
    await (await this.pageInFront('checkProblemDetail')).getByText(text).waitFor()
    await this.phone.page.goBack()
  }

  async synchronise() {
    await this.phone.open('console/synchronization')
    await (await this.phone.view('dialog')).getByRole('button', { name: '立即同步' }).click()
    await this.phone.inFront('needHandle')
  }
}
