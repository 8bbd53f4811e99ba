import { shell, type Transaction } from '@shell'
import { isRecordAlreadyHandledError, post, refusalOf, type ResponseObject, RESPONSE_STATE } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import type { ReportProgress } from './area'
import { MISSION_STATUS } from './missionStatus'
import { OTHER_GROUP_REASON, createOtherGroupCheck } from './otherGroups'
import { failureReasonText } from './reason'
import { ChangedByOthersError } from './seen'

/**
 * A record that waits to be sent. Its key stays the same through every attempt, so that the server stores the record
 * only once.
 */
export interface QueuedRecord {
  saveLocalTime: string | number
}

/** Changes the phone's tables after a record was accepted, refused or given up. */
export type PhoneTableUpdate = (transaction: Transaction) => Promise<unknown>

/** Calls an action for one record. Also sends the record's key, by which the server recognises a repeated request. */
export type PostRecord = <Answer>(action: EndpointKey, PostContent: unknown) => Promise<ResponseObject<Answer>>

/** Moves refused records to another table. */
export interface MoveAfterRefusal {
  /** The table for refused records; their field `refusal` holds the reason. */
  moveTo: string
  /**
   * Moves only late records: another user has handled or changed meanwhile what they are about. Others stay in the
   * queue for further attempts.
   */
  onlyIfLate?: true
}

export interface RecordQueue<Row extends QueuedRecord> {
  table: string
  /** Condition for the rows that wait to be sent; the others are drafts. If absent, all rows wait. */
  waiting?: Record<string, unknown>
  /**
   * What becomes of a row that the server refuses for good: it moves to another table, or `update` turns it into a draft
   * that its author can correct. Default: it stays in the queue, or is deleted if another user has already handled it.
   */
  afterRefusal?: MoveAfterRefusal | { update: Partial<Row> }
  send(row: Row, report: ReportProgress, post: PostRecord): Promise<PhoneTableUpdate | void>
  /**
   * Undoes the row's changes to other tables of the phone, when it moves to the table for refused records or its author
   * gives it up.
   */
  takeBack?(row: Row): PhoneTableUpdate
  /**
   * Returns what the row is about, such as a problem. Rows about the same subject are sent in order: if one is neither
   * accepted nor refused for good, the later ones wait.
   */
  subjectOf?(row: Row): unknown
  /** Names the record in messages to the user. */
  label(row: Row): string
}

export interface UnsentRecord {
  label: string
  /**
   * Tells the user why the record wasn't sent. Empty if it waits behind an earlier one, or no reason would help him.
   */
  reason: string
  /** The original message of the phone or the server, for the log. */
  detail?: string
  /** Another user had already handled what the record is about. */
  isTooLate?: true
  /** The table that holds the record; absent once it has left its queue. */
  table?: string
  row?: QueuedRecord
}

/** Thrown when a queue was not sent completely. Lists records that wait or were refused, with the reasons. */
export class UnsentRecordsError extends Error {
  constructor(readonly records: UnsentRecord[]) {
    super(records.map(({ label, reason, detail = reason }) => (detail ? `${label}（${detail}）` : label)).join('；'))
  }
}

export const WAITING_RECORD_FIELDS = { missionStatus: MISSION_STATUS.WAITING }

/**
 * States with which the server refuses a record for good: if sent again, the record would be refused once more, or
 * accepted on the wrong day.
 */
const FINAL_REFUSALS: number[] = [
  RESPONSE_STATE.REFUSED,
  RESPONSE_STATE.ASK_ADMINISTRATOR,
  RESPONSE_STATE.ALREADY_HANDLED,
]

const KEY = 'saveLocalTime'

/**
 * The row as text, to notice changes. Leaves out empty fields: a column that the table has got meanwhile is no change.
 */
const contentOf = (row: object | undefined) => JSON.stringify(row, (_field, value: unknown) => value ?? undefined)

/**
 * Deletes the record from its queue. If the user has edited the record since it was read, it stays and is sent again.
 */
async function settle<Row extends QueuedRecord>(table: string, row: Row, effect?: PhoneTableUpdate | void) {
  const key = { [KEY]: row.saveLocalTime }
  await runInTransaction(undefined, async (transaction) => {
    const [present] = await DBUtils.sql.select(table, key, transaction)
    if (contentOf(present) === contentOf(row)) await DBUtils.sql.delete(table, key, transaction)
    await effect?.(transaction)
  })
}

/**
 * Sends the record while nothing else on the phone sends it. A form and a synchronisation might otherwise send it
 * twice.
 */
export const sendRecordExclusively = <T>(
  { saveLocalTime }: QueuedRecord,
  send: (post: PostRecord) => Promise<T>,
): Promise<T> =>
  shell.runExclusively(`record ${saveLocalTime}`, () =>
    send((action, PostContent) => post(action, { PostContent, saveLocalTime })),
  )

interface Failed {
  record: Omit<UnsentRecord, 'label'>
  /** The record is refused for good: later records about the same subject needn't wait for it. */
  isDecided: boolean
}

/** Thrown when the user has edited, sent or deleted a record while it was being sent. */
class Outdated extends Error {}

const isFinal = (failure: unknown) =>
  failure instanceof ChangedByOthersError ||
  FINAL_REFUSALS.includes(refusalOf(failure)?.State ?? RESPONSE_STATE.SERVER_ERROR)

const isLate = (failure: unknown) => isRecordAlreadyHandledError(failure) || failure instanceof ChangedByOthersError

/** Returns the changes to the phone's tables when a refused row leaves its queue. Throws `failure` if the row stays. */
function leaveQueueAfterRefusal<Row extends QueuedRecord>(
  { afterRefusal, takeBack, label }: RecordQueue<Row>,
  row: Row,
  failure: unknown,
): PhoneTableUpdate {
  if (!afterRefusal && isRecordAlreadyHandledError(failure)) return () => Promise.resolve()
  if (!afterRefusal || 'update' in afterRefusal) throw failure
  const { moveTo, onlyIfLate } = afterRefusal
  if (!(onlyIfLate ? isLate(failure) : isFinal(failure))) throw failure
  return async (transaction) => {
    const kept = { ...row, label: label(row), refusal: failureReasonText(failure) }
    await DBUtils.saveRecords(moveTo, KEY, kept, transaction)
    await takeBack?.(row)(transaction)
  }
}

/**
 * Sends a record. Returns why it was refused or still waits. Returns null if it was accepted, is no longer in the
 * queue, or was deleted because another user had already handled its subject.
 */
async function attempt<Row extends QueuedRecord>(
  queue: RecordQueue<Row>,
  { saveLocalTime }: Row,
  report: ReportProgress,
  postRecord: PostRecord,
): Promise<Failed | null> {
  const { table, waiting, afterRefusal } = queue
  const read = async () => (await DBUtils.sql.select<Row>(table, { ...waiting, saveLocalTime }))[0]
  // Reads the record again: while earlier ones were sent, its user may have edited, sent or deleted it.
  const row = await read()
  if (!row) return null
  /** Throws when the user has changed the record meanwhile: uploading its photos may take minutes. */
  async function assertCurrent() {
    if (contentOf(await read()) !== contentOf(row)) throw new Outdated()
  }
  const postCurrent: PostRecord = async (action, content) => {
    await assertCurrent()
    return postRecord(action, content)
  }
  let turnedDown: Failed['record'] | null = null
  try {
    // Passes on a copy, since `send` may change it: `row` is compared with the table later.
    const effect = await queue.send(structuredClone(row), report, postCurrent).catch(async (failure: unknown) => {
      await assertCurrent()
      const refusal = leaveQueueAfterRefusal(queue, row, failure)
      if (afterRefusal)
        turnedDown = {
          reason: failureReasonText(failure),
          ...(isRecordAlreadyHandledError(failure) && { isTooLate: true }),
        }
      return refusal
    })
    await settle(table, row, effect)
    return turnedDown && { isDecided: true, record: turnedDown }
  } catch (failure) {
    if (failure instanceof Outdated) return attempt(queue, row, report, postRecord)
    const detail = refusalOf(failure)?.Msg ?? (failure as Error).message
    const isDecided = isFinal(failure)
    const changes = isDecided && afterRefusal && 'update' in afterRefusal ? afterRefusal.update : undefined
    if (changes) await DBUtils.sql.update(table, changes, { saveLocalTime })
    const record = { reason: failureReasonText(failure), detail, table, row: { ...row, ...changes } }
    return { isDecided, record }
  }
}

/**
 * Sends the waiting records one by one. When one is neither accepted nor refused for good, later ones about the same
 * subject wait. An `UnsentRecordsError` at the end lists records that wait or were refused.
 */
export async function sendRecordQueue<Row extends QueuedRecord>(
  queue: RecordQueue<Row>,
  report: ReportProgress,
): Promise<void> {
  // Adds missing columns: a table that holds only drafts so far may lack them.
  await DBUtils.sql.updateTableColumns(queue.table, [KEY, ...Object.keys(queue.waiting ?? {})])
  const rows = await DBUtils.sql.select<Row>(queue.table, queue.waiting)
  const unsent: UnsentRecordsError['records'] = []
  const undecided = new Set<unknown>()
  const isElsewhere = createOtherGroupCheck()
  for (const [index, row] of rows.entries()) {
    const [label, subject] = [queue.label(row), queue.subjectOf?.(row) ?? row]
    const reason = isElsewhere(row) ? OTHER_GROUP_REASON : ''
    if (reason || undecided.has(subject)) {
      unsent.push({ label, reason, table: queue.table, row })
      continue
    }
    const failed = await sendRecordExclusively(row, (postRecord) =>
      attempt(queue, row, (percent) => report(Math.trunc((index * 100 + percent) / rows.length)), postRecord),
    )
    if (!failed) continue
    unsent.push({ label, ...failed.record })
    if (!failed.isDecided) undecided.add(subject)
  }
  if (unsent.length) throw new UnsentRecordsError(unsent)
}
