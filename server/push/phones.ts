import { randomUUID } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import type { Message } from '../../src/services/workbench'
import { accounts, memberships } from '../company/records'
import { signIns } from '../company/signIns'
import type { Store } from '../store/store'
import { timeWithDashes } from '../times'
import { type SentMessage, sentMessages } from '../work/tasks'

export const isPushPath = (path: string) => path === '/MORV.Push/Listen'

/** A message that a test sends. Fields that it leaves out get default values. */
export interface TestMessage extends Partial<Omit<Message, 'ISRead'>> {
  /** The mobile number of the recipient. */
  to: string
}

/** The push service. Each phone keeps a stream open, on which its messages arrive. */
export class PushService {
  private readonly streams = new Map<string, ServerResponse>()

  constructor(private readonly store: Store) {}

  listen(clientID: string, response: ServerResponse): void {
    response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' })
    response.write(':\n\n')
    this.streams.set(clientID, response)
    response.on('close', () => {
      if (this.streams.get(clientID) === response) this.streams.delete(clientID)
    })
  }

  /** Sends new messages to the connected phones. Other phones find them when they load their messages. */
  sendNewMessages(): void {
    const table = this.store.table(sentMessages)
    const messages = table.where({ state: 'new' })
    if (!messages.length) return
    this.store.change(() => messages.forEach(({ PullID }) => table.update(PullID, { state: 'pushed' })))
    for (const message of messages) for (const clientID of this.clientsOf(message)) this.push(clientID, message)
  }

  sendTest({ to, ...fields }: TestMessage): void {
    const [account] = this.store.table(accounts).where({ Mobile: to })
    const [place] = this.store.table(memberships).where({ AccountID: account?.ID })
    if (!place) throw new Error(`Nobody has the number ${to}`)
    const { AccountID, TopOrgID } = place
    const message = {
      PullID: randomUUID(),
      Code: '',
      ID: '',
      Title: '',
      MsgContent: '',
      Time: timeWithDashes(),
      ...fields,
    }
    this.store.change(() => {
      this.store.table(sentMessages).put({ PullID: message.PullID, AccountID, TopOrgID, state: 'new', message })
    })
    this.sendNewMessages()
  }

  private clientsOf({ AccountID, TopOrgID }: SentMessage): string[] {
    const places = this.store.table(memberships)
    return this.store
      .table(signIns)
      .where({ AccountID })
      .filter(({ MembershipID }) => places.get(MembershipID)?.TopOrgID === TopOrgID)
      .flatMap(({ clientID }) => clientID || [])
  }

  private push(clientID: string, { message }: SentMessage): void {
    const { Title, MsgContent } = message
    const encoded = { ...message, Title: encodeURIComponent(Title), MsgContent: encodeURIComponent(MsgContent) }
    this.streams.get(clientID)?.write(`data: ${JSON.stringify(encoded)}\n\n`)
  }
}
