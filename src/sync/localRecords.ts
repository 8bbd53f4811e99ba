import { DBUtils } from '@/db'
import { movePhotosToAlbum } from '@/native/photos/album'
import { deleteUnusedPhotoFiles } from '@/native/photos/owners'
import type { PhotoRecord } from '@/native/photos/records'
import { logAndReturn } from '@/utils'
import type { ReportProgress } from './area'
import {
  type PostRecord,
  type RecordQueue,
  type QueuedRecord,
  sendRecordExclusively,
  sendRecordQueue,
  WAITING_RECORD_FIELDS,
} from './queue'
import { ignoreProgress } from './store'

interface Options<Row extends object> {
  /** The field that identifies a record on this phone; `saveLocalTime` when absent. */
  key?: keyof Row & string
  /** The record's photos on the phone. `remove` deletes them with the record, unless they are still needed. */
  photos?: (row: Row) => readonly Partial<PhotoRecord>[]
  /** Photos that the form neither shows nor sends any more. `remove` moves them to the app's album. */
  unshown?: (row: Row) => readonly Partial<PhotoRecord>[]
}

/** Reads, saves and deletes records that exist only on this phone, such as drafts. */
export function createLocalRecordStore<Row extends object>(
  table: string,
  { key = 'saveLocalTime' as never, photos, unshown }: Options<Row> = {},
) {
  const drop = (row: Partial<Row>) => DBUtils.deleteStored(table, { [key]: row[key] })
  const find = (condition?: object): Promise<Row[]> => DBUtils.sql.select<Row>(table, condition)
  const read = async (name: Row[keyof Row]): Promise<Row | undefined> => (await find({ [key]: name }))[0]
  return {
    find: (condition?: Partial<Row>) => find(condition),
    read,
    /** Reads a record; throws when it is missing. */
    async open(name: Row[keyof Row]): Promise<Row> {
      const row = await read(name)
      if (!row) throw new Error(`no draft ${String(name)}`)
      return row
    },
    /** Saves the record in place of the one with the same key, and deletes the other records that match `replaced`. */
    save: (row: Row, replaced?: Partial<Row>): Promise<void> =>
      replaced ? DBUtils.saveInPlaceOf(replaced, table, key, row) : DBUtils.saveRecords(table, key, row),
    /** Deletes the record, but not its photos. */
    drop,
    async remove(row: Row): Promise<void> {
      if (unshown) await movePhotosToAlbum(unshown(row))
      await drop(row)
      if (photos) await deleteUnusedPhotoFiles(photos(row)).catch(logAndReturn(table))
    },
  }
}

export type LocalRecords<Row extends object> = ReturnType<typeof createLocalRecordStore<Row>>

interface Sending<Row extends QueuedRecord> extends Options<Row>, Omit<RecordQueue<Row>, 'table' | 'waiting' | 'send'> {
  /** Sends a record to the server, its photos first. */
  send: (row: Row, report: ReportProgress, post: PostRecord) => Promise<unknown>
}

/**
 * Records that exist only on this phone until they are sent: at once, or by the next synchronisation if their
 * `missionStatus` is 200.
 */
export function createQueuedRecordStore<Row extends QueuedRecord>(
  table: string,
  { key, photos, unshown, send, ...manners }: Sending<Row>,
) {
  const records = createLocalRecordStore<Row>(table, { key, photos, unshown })
  const queue: RecordQueue<Row> = {
    ...manners,
    table,
    waiting: WAITING_RECORD_FIELDS,
    async send(row, report, post) {
      await send(row, report, post)
    },
  }
  return {
    ...records,
    queue,
    /** Sends the record at once. `useForm` takes this as its option `send`, and `wait` as its option `queue`. */
    send: (row: Row) => sendRecordExclusively(row, (post) => send(row, ignoreProgress, post)),
    wait: (row: Row) => records.save({ ...row, ...WAITING_RECORD_FIELDS }),
    sendWaiting: (report = ignoreProgress) => sendRecordQueue(queue, report),
  }
}
