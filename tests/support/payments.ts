import type { PagedResult } from '../../server/envelope'
import type { OutputPayment } from '../../src/services/outputPayments/records'
import { DocumentUser } from './documents'
import type { PhoneWindow } from './phoneWindow'
import type { RequestSender } from './requests'
import type { TestPhone } from './site'

export const PAYMENT_DETAIL_ROUTE = 'outputValuePaymentDetail'

/** A user who applies for payments, or decides on such applications. */
export class PaymentUser extends DocumentUser {
  constructor(
    phone: TestPhone,
    private readonly ask: RequestSender,
  ) {
    super(phone)
  }

  /** The payment application as the server lists it for this user; undefined if he may not see it. */
  async find(theme: string) {
    const ProID = await (
      await this.phone.view('console')
    ).evaluate(() => (JSON.parse(window.NativeUtil.storage<string>('NowProject')!) as { ProID: string }).ProID)
    const { PostContent } = await this.ask<PagedResult<OutputPayment>>('OutputPayment/AppGetPageAuthority', {
      ProID,
      KeyWord: theme,
    })
    return PostContent.Items[0]
  }

  /** Which of the user's lists contain the application, and the title of his newest message about it. */
  async reminders(id: string) {
    const approvals = [1, 2].map((Type) =>
      this.ask<PagedResult<{ BusinessTableID: string }>>('WorkFlow/GetWorkFlowPage', { Type }),
    )
    const tasks = this.ask<PagedResult<{ BusinessTableID: string }>>('UserTask/GetMyPage', { Status: 1 })
    const lists = await Promise.all([...approvals, tasks])
    const places = ['待审批', '已审批', '待办'].filter((_, place) =>
      lists[place]!.PostContent.Items.some(({ BusinessTableID }) => BusinessTableID === id),
    )
    return { places, news: await this.newestMessageTitle(id) }
  }

  /** Makes the open application reload, as other pages do after a decision. */
  async refresh() {
    await (
      await this.phone.view('console')
    ).evaluate((route) => {
      const { NativeUtil, EventUtil } = window
      NativeUtil.triggerIn(route, EventUtil.ENUMS.REFRESH_LIST)
    }, PAYMENT_DETAIL_ROUTE)
  }

  /** What the open application shows to this user, and which buttons it offers him. */
  readOpenApplication() {
    return this.phone.page.evaluate((route) => {
      const { stack } = (window as PhoneWindow).phone
      const page = stack.views.findLast(({ address }) => address.includes(route))!.frame.contentDocument!
      const textsOf = (selector: string) =>
        [...page.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) => innerText.trim())
      return {
        state: textsOf('.in-state')[0],
        buttons: textsOf('.foot-bar button'),
        attached: textsOf('.attached-row .name').sort(),
        /** Whether the user can add and remove deductions. */
        binds: textsOf('h2 .add').length > 0,
      }
    }, PAYMENT_DETAIL_ROUTE)
  }
}
