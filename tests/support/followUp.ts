import type { Frame } from 'playwright-core'
import { PhoneUser } from './person'

const RECORD = 'checkProblemDetail'

/** A user who works on a registered problem: comments on it, rectifies it, or closes it. */
export class ProblemUser extends PhoneUser {
  async openFrom(page: Frame, text: string) {
    await this.rows(page, text).first().click()
    return this.page(RECORD)
  }

  openTodo = async (text: string) => this.openFrom(await this.openTodos(), text)
  openInList = async (text: string) => this.openFrom(await this.open('fieldInspection'), text)

  /** Taps an action of the problem in front. */
  tapProblemAction = (action: string) => this.tapAction(RECORD, action)

  /** Fills in the form that an action has opened. */
  async write(route: 'problemChildCommit' | 'problemCommunicate', text: string, withPhoto = false) {
    const form = await this.page(route)
    await form.getByRole('textbox').fill(text)
    if (withPhoto) await this.addPhoto(form.locator('.pic-add'), route)
    return form
  }

  /** Fills in and sends the open form, waits for its text in the problem's history, and leaves the problem. */
  async say(text: string, withPhoto = false) {
    const form = await this.write('problemChildCommit', text, withPhoto)
    await form.getByRole('button', { name: '提交' }).click()
    await (await this.page(RECORD)).getByText(text).waitFor()
    await this.phone.goBack()
  }
}
