import { shell, type Transaction } from '@shell'
import { refusalOf, STATE } from '@/app/request'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import type { Report, SyncStep } from './area'
import { isSilence, reasonOf } from './reason'

/** A record that waits for the server. Its key stays the same through every attempt, so that it arrives once. */
export interface QueuedRecord {
  saveLocalTime: string | number
}

/** What the phone changes once the server has accepted a record, together with the record's end in the queue. */
export type Effect = (transaction: Transaction) => Promise<unknown>

export interface Queue<Row extends QueuedRecord> {
  table: string
  /** Which rows wait; the others are drafts. All of them when absent. */
  waiting?: Record<string, unknown>
  send(row: Row, report: Report): Promise<Effect | void>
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

/** One failure may be the record's own, a second one in a row is the network's. */
const SILENCES_MOST = 2

const KEY = 'saveLocalTime'

/** Some rows were written without a key, and some tables hold nothing but drafts so far. */
async function giveKeys(table: string, waiting: object = {}) {
  await DBUtils.sql.updateTableColumns(table, [KEY, ...Object.keys(waiting)])
  const missing = [null, DBUtils.jSDataToDatabaseData(null), '']
  await DBUtils.sql.execute(
    `UPDATE "${table}" SET ${KEY} = 'k' || lower(hex(randomblob(16))) WHERE ${KEY} IS ? OR ${KEY} IN (?, ?)`, missing,
  ).catch((error: Error) => {
    if (!error.message.includes('no such table')) throw error
  })
}

/** Takes the record out of its queue, unless somebody has edited it since it was read: then it is sent once more. */
async function settle<Row extends QueuedRecord>(table: string, row: Row, effect?: Effect | void) {
  const key = { [KEY]: row.saveLocalTime }
  await within(undefined, async (transaction) => {
    const [present] = await DBUtils.sql.select(table, key, transaction)
    if (JSON.stringify(present) === JSON.stringify(row)) await DBUtils.sql.delete(table, key, transaction)
    await effect?.(transaction)
  })
}

/** A form and a synchronisation may want to send the same record. At the same time, the server might take it twice. */
export const sendAlone = <T>({ saveLocalTime }: QueuedRecord, send: () => Promise<T>): Promise<T> =>
  shell.exclusive(`record ${saveLocalTime}`, send)

/** Null when the record has been dealt with. */
async function attempt<Row extends QueuedRecord>(queue: Queue<Row>, { saveLocalTime }: Row, report: Report) {
  // Those before it may have taken minutes, in which its user has edited, sent or deleted it.
  const [row] = await DBUtils.sql.select<Row>(queue.table, { ...queue.waiting, saveLocalTime })
  if (!row) return null
  try {
    // The record itself stays as it was read, whatever is made of it for the server.
    await settle(queue.table, row, await queue.send(structuredClone(row), report))
  } catch (failure) {
    const refusal = refusalOf(failure)
    if (refusal?.State !== STATE.ALREADY_HANDLED) {
      const detail = refusal ? refusal.Msg : (failure as Error).message
      return { isSilence: isSilence(failure), isDecided: refusal !== null, reason: reasonOf(failure), detail }
    }
    await settle(queue.table, row)
  }
  return null
}

/** Sends the waiting records one by one. What fails stays, and doesn't keep the others back. */
export async function sendQueue<Row extends QueuedRecord>(queue: Queue<Row>, report: Report): Promise<void> {
  await giveKeys(queue.table, queue.waiting)
  const rows = await DBUtils.sql.select<Row>(queue.table, queue.waiting)
  const unsent: UnsentError['records'] = []
  const undecided = new Set<unknown>()
  let silences = 0
  for (const [index, row] of rows.entries()) {
    const [label, subject] = [queue.label(row), queue.about?.(row) ?? row]
    if (silences === SILENCES_MOST || undecided.has(subject)) {
      unsent.push({ label, reason: '', table: queue.table, row })
      continue
    }
    const trouble = await sendAlone(row, () =>
      attempt(queue, row, (percent) => report(((index + percent / 100) / rows.length) * 100)))
    silences = trouble?.isSilence ? silences + 1 : 0
    if (trouble) unsent.push({ label, reason: trouble.reason, detail: trouble.detail, table: queue.table, row })
    if (trouble && !trouble.isDecided) undecided.add(subject)
  }
  if (unsent.length) throw new UnsentError(unsent)
}

/** The step that empties a queue. */
export const sendingStep = <Row extends QueuedRecord>(order: number, name: string, queue: Queue<Row>): SyncStep =>
  ({ section: 'updata', order, name, queue, run: ({ report }) => sendQueue(queue, report) })
