import { randomUUID } from 'node:crypto'
import { accounts, memberships, projects } from '../../server/company/records'
import { startSignIn } from '../../server/company/signIns'
import { findAction } from '../../server/http/controllers'
import { performAction } from '../../server/http/perform'
import { FileStore } from '../../server/objectStorage/files'
import { fillSamples } from '../../server/samples/fill'
import { Store } from '../../server/store/store'

export const OWNER = '13800000001'
export const SUPERVISOR = '13800000002'
export const CONTRACTOR = '13800000003'

interface Answer<Content> {
  State: number
  Msg: string
  PostContent: Content
  Callback: unknown
}

/** The sample company in memory, for unit tests. Its users call the server's actions without a network. */
export class SampleCompany {
  readonly store = new Store()

  static async create(): Promise<SampleCompany> {
    const company = new SampleCompany()
    await fillSamples(company.store)
    return company
  }

  get project() {
    return this.store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  }

  accountOf = (Mobile: string) => this.store.table(accounts).where({ Mobile })[0]!.ID

  /** Returns a function that calls this controller's actions, such as "Cancel", for the user with a mobile number. */
  sender = (controller: string) => this.senderAt(`MORV.Api.Admin/${controller}`)

  /** Like `sender`, for a controller that is named with its whole address, such as "MORV.Api.Login/Account". */
  senderAt =
    (controller: string) =>
    async <Content = unknown>(
      Mobile: string,
      action: string,
      PostContent: unknown,
      saveLocalTime: string = randomUUID(),
    ) => {
      const { store } = this
      const place = store
        .table(memberships)
        .where({ AccountID: this.accountOf(Mobile), TopOrgID: this.project.TopOrgID })[0]!
      const { token: Token } = store.change(() => startSignIn(store, place, '', 60_000))
      const body = Buffer.from(JSON.stringify({ Token, PostContent, saveLocalTime, PageNumber: 1, PageSize: 100 }))
      const found = await findAction(`/${controller}/${action}`)
      const call = {
        query: new URLSearchParams(),
        headers: {},
        body,
        store,
        files: new FileStore(),
        tokenLifetime: 60_000,
      }
      return (await performAction(found ?? null, call)) as Answer<Content>
    }
}
