import type { Frame } from 'playwright-core'
import { PhoneUser } from './person'

interface Message {
  ID: string
  Title: string
  MsgContent: string
  Time: string
  Code: number
}

/** A user who submits documents for approval, or decides on them. */
export class DocumentUser extends PhoneUser {
  async type(form: Frame, label: string, text: string) {
    await form
      .locator('.van-field, .long-text')
      .filter({ hasText: label })
      .locator('input, textarea')
      .first()
      .fill(text)
  }

  async pick(form: Frame, cell: string | RegExp, text: string) {
    await form.getByRole('button', { name: cell }).first().click()
    await this.fromList(text)
  }

  /** Taps an entry of the list that has opened over the page. */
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

  /** Title of the phone's newest message about a document, which is found by its id, or by a number in the message. */
  async newestMessageTitle(document: string) {
    const console = await this.phone.view('console')
    return console.evaluate(async (wanted) => {
      const messages = await window.DBUtils.sql.select<Message>('t_messages')
      return messages
        .filter(({ ID, Title, MsgContent }) => [ID, Title, MsgContent].some((text) => text?.includes(wanted)))
        .sort((one, other) => one.Time.localeCompare(other.Time) || one.Code - other.Code)
        .at(-1)?.Title
    }, document)
  }

  /** Shows only the documents that were declared today. */
  async filterByToday(list: Frame) {
    for (const name of ['筛选', '今天', '确定']) await list.getByRole('button', { name, exact: true }).click()
    await this.waitForList(list)
  }

  /** Opens a document from the list of approvals that wait for this user. */
  async openWaiting(name: string, route: string) {
    await this.phone.open('businessApproval')
    const list = await this.page('businessApproval')
    await list.getByRole('listitem').filter({ hasText: name }).first().click()
    return this.page(route)
  }

  /** Decides on the document in front with the button `action`. A rejection can send it back to the person `backTo`. */
  async decide(route: string, action: string, backTo?: string) {
    await (await this.page(route)).getByRole('button', { name: action, exact: true }).click()
    const opinion = await this.page('communicate')
    if (backTo) await this.pick(opinion, '选择驳回节点', backTo)
    await opinion.getByRole('button', { name: '提交' }).click()
    await this.page(route)
    await (
      await this.phone.view(`#/${route}`)
    )
      .getByRole('button', { name: action, exact: true })
      .waitFor({ state: 'detached' })
  }
}
