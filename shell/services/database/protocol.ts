import type { Statement, StatementResult } from '../../types'

/**
 * `zelmora` holds the application's tables, `storage` the values of `shell.storage`. Clearing one never touches the
 * other.
 */
export type DatabaseFile = 'zelmora' | 'storage'

/** A web view's request to the database. Statements without a transaction's id run in a transaction of their own. */
export type DatabaseRequest = { id: number } & (
  | { statements: readonly Statement[]; each?: boolean; transaction?: number }
  | { end: 'commit' | 'rollback'; transaction: number }
)

/** SQLite's error codes, in the last byte of `code`: a file can't be read or written; the disk is full. */
export const DATABASE_FILE_ERROR_CODE = 10
export const DATABASE_DISK_FULL_CODE = 13

/** The name of the lock that only the tab with the running application holds. */
export const RUNNING_TAB_LOCK = 'phone'

/** An error code of the phone's own: the browser has removed the database files. */
export const DATABASE_FILES_REMOVED_CODE = -1

export type DatabaseResponse = { id: number } & ({ results: StatementResult[] } | { error: Error; code: number })

/** Messages from the phone's own page to the database worker. */
export type DatabaseWorkerOrder =
  | { connect: number; file: DatabaseFile; port: MessagePort }
  | { disconnect: number }
  /**
   * In ms. Closes the files when no statement has come for this long; the next statement opens them again. Null opens
   * them and keeps them open.
   */
  | { closeAfter: number | null }
  | { close: true }

export type DatabaseWorkerReport = { opened: true } | { closed: true } | { failed: string; areOpenElsewhere: boolean }
