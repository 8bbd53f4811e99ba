import type { Statement, StatementResult } from '../../types'

/** The phone's own values lie apart from the application's tables, so that clearing one never touches the other. */
export type DatabaseFile = 'zelmora' | 'storage'

/** What a web view sends through its port. Without a transaction, the statements get one of their own. */
export type Request = { id: number } & (
  | { statements: readonly Statement[]; each?: boolean; transaction?: number }
  | { end: 'commit' | 'rollback'; transaction: number }
)

/** Codes of the database's own, in their last byte: a file can't be read or written; there is no room for more. */
export const UNWRITABLE = 10
export const FULL = 13

/** In place of a code of the database's own: the browser has removed the files. */
export const CLEARED = -1

export type Answer = { id: number } & ({ results: StatementResult[] } | { error: Error; code: number })

/** What the host page sends to the worker. */
export type Order =
  { connect: number; file: DatabaseFile; port: MessagePort } | { disconnect: number } | { close: true }

export type Report = { opened: true } | { closed: true } | { failed: string }
