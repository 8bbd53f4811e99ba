import { shell, type Transaction } from '@shell'
import { isTooLate, post, refusalOf, type ResponseObject, STATE } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import type { Report } from './area'
import { OF_OTHER_GROUP, ofOtherGroup } from './otherGroups'
import { reasonOf } from './reason'
import { Overtaken } from './seen'

/** A record that waits for the server. Its key stays the same through every attempt, so that it arrives once. */
export interface QueuedRecord {
  saveLocalTime: string | number
}

/** What the phone changes once the server has accepted a record, together with the record's end in the queue. */
export type Effect = (transaction: Transaction) => Promise<unknown>

/** Posts for one record. By its key, which goes beside the content, the server knows what it has already taken. */
export type PostRecord = <Answer>(action: EndpointKey, PostContent: unknown) => Promise<ResponseObject<Answer>>

export interface Queue<Row extends QueuedRecord> {
  table: string
  /** Which rows wait; the others are drafts. All of them when absent. */
  waiting?: Record<string, unknown>
  /**
   * Takes what the server has turned down for good, each row with the reason in `refusal`, until its author deletes it.
   * Without it such rows stay in the queue, but for those that somebody else has already handled.
   */
  refused?: string
  /** The server may yet take what it refuses: only what somebody else has handled is over. */
  retries?: boolean
  /** What such a row becomes where it stays in its table: a draft again, which its author can put right. */
  returned?: Partial<Row>
  send(row: Row, report: Report, post: PostRecord): Promise<Effect | void>
  /** What the phone takes back once the server has turned the row down for good. */
  takeBack?(row: Row): Effect
  /** Records about the same thing keep their order: behind one whose fate isn't known, the others wait. */
  about?(row: Row): unknown
  /** How a message names the record. */
  label(row: Row): string
}

export interface UnsentRecord {
  label: string
  /** Empty when the record was not tried. */
  reason: string
  /** The same for the log, as the phone or the server said it. */
  detail?: string
  /** Somebody else had already handled what it is about. */
  isTooLate?: true
  /** Where it lies, unless it has left its queue. */
  table?: string
  row?: QueuedRecord
}

/** Records that the server didn't take, each with its reason. */
export class UnsentError extends Error {
  constructor(readonly records: UnsentRecord[]) {
    super(records.map(({ label, reason, detail = reason }) => (detail ? `${label}（${detail}）` : label)).join('；'))
  }
}

export const WAITING = { missionStatus: 200 }

/** Asking again would bring the same answer, or do today what was meant for another day. */
const FINAL_REFUSALS: number[] = [STATE.REFUSED, STATE.ASK_ADMINISTRATOR, STATE.ALREADY_HANDLED]

const KEY = 'saveLocalTime'

/** The same for two readings of a row between which its table has got another column. */
const contentOf = (row: object | undefined) => JSON.stringify(row, (_field, value: unknown) => value ?? undefined)

/** Takes the record out of its queue, unless somebody has edited it since it was read: then it is sent once more. */
async function settle<Row extends QueuedRecord>(table: string, row: Row, effect?: Effect | void) {
  const key = { [KEY]: row.saveLocalTime }
  await within(undefined, async (transaction) => {
    const [present] = await DBUtils.sql.select(table, key, transaction)
    if (contentOf(present) === contentOf(row)) await DBUtils.sql.delete(table, key, transaction)
    await effect?.(transaction)
  })
}

/** A form and a synchronisation may want to send the same record. At the same time, the server might take it twice. */
export const sendAlone = <T>({ saveLocalTime }: QueuedRecord, send: (post: PostRecord) => Promise<T>): Promise<T> =>
  shell.exclusive(`record ${saveLocalTime}`, () =>
    send((action, PostContent) => post(action, { PostContent, saveLocalTime })),
  )

interface Failed {
  record: Omit<UnsentRecord, 'label'>
  /** The server has said its last word, so that nothing has to wait for this record. */
  isDecided: boolean
}

/** What was read of a record isn't what its user wants to send any more. */
class Outdated extends Error {}

const isFinal = (failure: unknown) =>
  failure instanceof Overtaken || FINAL_REFUSALS.includes(refusalOf(failure)?.State ?? STATE.SERVER_ERROR)

/** What becomes of a row that is refused for good; whatever else has gone wrong is thrown on. */
function afterRefusal<Row extends QueuedRecord>(
  { refused, retries, returned, takeBack, label }: Queue<Row>,
  row: Row,
  failure: unknown,
): Effect {
  if (refused && (retries ? isTooLate(failure) || failure instanceof Overtaken : isFinal(failure))) {
    return async (transaction) => {
      const kept = { ...row, label: label(row), refusal: reasonOf(failure) }
      await DBUtils.saveRecords(refused, KEY, kept, transaction)
      await takeBack?.(row)(transaction)
    }
  }
  if (!returned && isTooLate(failure)) return () => Promise.resolve()
  throw failure
}

/** Null when the record has been dealt with. */
async function attempt<Row extends QueuedRecord>(
  queue: Queue<Row>,
  { saveLocalTime }: Row,
  report: Report,
  postRecord: PostRecord,
): Promise<Failed | null> {
  const { table, waiting, refused, returned } = queue
  const read = async () => (await DBUtils.sql.select<Row>(table, { ...waiting, saveLocalTime }))[0]
  // Those before it may have taken minutes, in which its user has edited, sent or deleted it.
  const row = await read()
  if (!row) return null
  /** Its own photos may take minutes, too. */
  async function assertCurrent() {
    if (contentOf(await read()) !== contentOf(row)) throw new Outdated()
  }
  const postCurrent: PostRecord = async (action, content) => {
    await assertCurrent()
    return postRecord(action, content)
  }
  let turnedDown: Failed['record'] | null = null
  try {
    // The record itself stays as it was read, whatever is made of it for the server.
    const effect = await queue.send(structuredClone(row), report, postCurrent).catch(async (failure: unknown) => {
      await assertCurrent()
      const refusal = afterRefusal(queue, row, failure)
      if (refused) turnedDown = { reason: reasonOf(failure), ...(isTooLate(failure) && { isTooLate: true }) }
      return refusal
    })
    await settle(table, row, effect)
    return turnedDown && { isDecided: true, record: turnedDown }
  } catch (failure) {
    if (failure instanceof Outdated) return attempt(queue, row, report, postRecord)
    const detail = refusalOf(failure)?.Msg ?? (failure as Error).message
    const isDecided = isFinal(failure)
    const changes = isDecided ? returned : undefined
    if (changes) await DBUtils.sql.update(table, changes, { saveLocalTime })
    const record = { reason: reasonOf(failure), detail, table, row: { ...row, ...changes } }
    return { isDecided, record }
  }
}

/** Sends the waiting records one by one. What fails stays, and doesn't keep the others back. */
export async function sendQueue<Row extends QueuedRecord>(queue: Queue<Row>, report: Report): Promise<void> {
  // Some tables hold nothing but drafts so far.
  await DBUtils.sql.updateTableColumns(queue.table, [KEY, ...Object.keys(queue.waiting ?? {})])
  const rows = await DBUtils.sql.select<Row>(queue.table, queue.waiting)
  const unsent: UnsentError['records'] = []
  const undecided = new Set<unknown>()
  const isElsewhere = ofOtherGroup()
  for (const [index, row] of rows.entries()) {
    const [label, subject] = [queue.label(row), queue.about?.(row) ?? row]
    const reason = isElsewhere(row) ? OF_OTHER_GROUP : ''
    if (reason || undecided.has(subject)) {
      unsent.push({ label, reason, table: queue.table, row })
      continue
    }
    const failed = await sendAlone(row, (postRecord) =>
      attempt(queue, row, (percent) => report(Math.trunc((index * 100 + percent) / rows.length)), postRecord),
    )
    if (!failed) continue
    unsent.push({ label, ...failed.record })
    if (!failed.isDecided) undecided.add(subject)
  }
  if (unsent.length) throw new UnsentError(unsent)
}
