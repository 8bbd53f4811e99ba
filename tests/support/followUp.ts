import type { Frame } from 'playwright-core'
import { Person } from './person'

const RECORD = 'checkProblemDetail'

/** What a user taps while he follows a problem that others know, too. */
export class FollowUp extends Person {
  async openFrom(page: Frame, text: string) {
    await this.rows(page, text).first().click()
    return this.page(RECORD)
  }

  openTodo = async (text: string) => this.openFrom(await this.todos(), text)
  openInList = async (text: string) => this.openFrom(await this.open('fieldInspection'), text)

  /** An action that stands in the menu of the record. */
  choose = (action: string) => this.act(RECORD, action)

  /** Fills in the form that a step has opened. */
  async write(route: 'problemChildCommit' | 'problemCommunicate', text: string, withPhoto = false) {
    const form = await this.page(route)
    await form.getByRole('textbox').fill(text)
    if (withPhoto) await this.addPhoto(form.locator('.pic-add'), route)
    return form
  }

  /** Sends it, sees it in the record, and goes back to where the record was opened. */
  async say(text: string, withPhoto = false) {
    const form = await this.write('problemChildCommit', text, withPhoto)
    await form.getByRole('button', { name: '提交' }).click()
    await (await this.page(RECORD)).getByText(text).waitFor()
    await this.phone.goBack()
  }
}
