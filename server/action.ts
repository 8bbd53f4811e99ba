import type { IncomingHttpHeaders } from 'node:http'
import { limitStoreToUser } from './company/access'
import { type Asker, requireSignedInUser } from './company/signIns'
import { type RequestedPage, throwRefusal } from './envelope'
import type { FileStore } from './objectStorage/files'
import type { Store } from './store/store'

/** Re-exported here, so that most controllers need only this import and their tables. */
export { createPagedResult, throwRefusal, Reply, State } from './envelope'
export { timeWithDashes, createPeriodFilter, parseTime, timeWithSlashes } from './times'

export interface Call<Content = unknown> {
  /** `PostContent` of the request, without lists and records in unknown fields. */
  content: Content
  /** `saveLocalTime` of the request: stays the same when a phone sends a record again. */
  resendKey: string | number | null
  /** `PageNumber` and `PageSize` of the request, for `createPagedResult`. */
  page: RequestedPage
  /** The login token of the request. It may be unknown or expired; empty if there is none. */
  token: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  /** The network address of the client. */
  sender?: string
  /** The raw body, for uploads: they send a form, and no request object. */
  body: Buffer
  store: Store
  /** Uploaded files and generated sample files. */
  files: FileStore
  /** How long a new login token is valid, in ms. */
  tokenLifetime: number
}

export interface SignedCall<Content = unknown> extends Call<Content> {
  asker: Asker
}

/** The authority code that every action for signed-in users requires. */
const SIGN_IN_RIGHT = '8001'

export class Action {
  constructor(readonly run: (call: Call) => unknown) {}
}

/**
 * An action for signed-in users. Its `store` hides rows that the user may not see, except in tables with the reach
 * "server". Its return value becomes `PostContent`; a `Reply` can set `Msg` and `Callback`, too. If it throws, its
 * changes are undone. An async action must make all its changes in one `store.change()` after its last `await`.
 */
export function action<Content = unknown>(run: (call: SignedCall<Content>) => unknown): Action {
  return publicAction<Content>((call) => {
    const asker = requireSignedInUser(call.store, call.token)
    asker.requireRight(SIGN_IN_RIGHT)
    const result = run({ ...call, asker, store: limitStoreToUser(call.store, asker.account.ID, asker.organisation) })
    // A repeated request couldn't be recognised.
    if (!call.resendKey && call.store.hasChanged) throwRefusal('请求缺少 saveLocalTime')
    return result
  })
}

/** An action that needs no login. */
export function publicAction<Content = unknown>(run: (call: Call<Content>) => unknown): Action {
  return new Action((call) => run(call as Call<Content>))
}
