import type { IncomingHttpHeaders } from 'node:http'
import { storeFor } from './company/access'
import { type Asker, askerOf } from './company/signIns'
import type { PageWish } from './envelope'
import type { FileStore } from './objectStorage/files'
import type { Store } from './store/store'

/** Everything that a controller needs, in one import. */
export { paged, refuse, Reply, State } from './envelope'
export { dashTime, periodTest, readTime, slashTime } from './times'

export interface Call<Content = unknown> {
  /** `PostContent` as it was sent. */
  content: Content
  /** `Callback` as it was sent: an extra argument of a few actions. */
  callback: unknown
  /** `saveLocalTime` beside the content: the same whenever a phone sends the same thing again. */
  key: string | number | null
  /** `PageNumber` and `PageSize`; pass it to `paged`. */
  page: PageWish
  /** The login token as it was sent, good or not. */
  token: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  /** The network address from which the request came. */
  sender?: string
  /** The body as it came, for the uploads that send no request object. */
  body: Buffer
  store: Store
  /** What people have uploaded. */
  files: FileStore
  /** How long a new login token is good, in ms. */
  tokenLifetime: number
}

export interface SignedCall<Content = unknown> extends Call<Content> {
  asker: Asker
}

/** Whoever has lost it has lost everything. */
const SIGN_IN_RIGHT = '8001'

export class Action {
  constructor(readonly run: (call: Call) => unknown) {}
}

/**
 * An action for people who are signed in; its store holds what the asker may see. Its answer becomes `PostContent`; a
 * `Reply` gives more. All that it changes is kept together, or not at all when it refuses. One that must wait for
 * something is async, and puts the changes that it makes afterwards into `store.change()`.
 */
export function action<Content = unknown>(run: (call: SignedCall<Content>) => unknown): Action {
  return openAction<Content>((call) => {
    const asker = askerOf(call.store, call.token)
    asker.need(SIGN_IN_RIGHT)
    return run({ ...call, asker, store: storeFor(call.store, asker.account.ID, asker.organisation) })
  })
}

/** An action that needs no login. */
export function openAction<Content = unknown>(run: (call: Call<Content>) => unknown): Action {
  return new Action((call) => run(call as Call<Content>))
}
