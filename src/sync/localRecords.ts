import { DBUtils } from '@/db'
import { movePhotosToAlbum } from '@/native/photos/album'
import { releasePhotos } from '@/native/photos/owners'
import type { PhotoRecord } from '@/native/photos/records'
import { logged } from '@/utils'
import type { Report } from './area'
import { type PostRecord, type Queue, type QueuedRecord, sendAlone, sendQueue, WAITING } from './queue'
import { noReport } from './store'

interface Options<Row extends object> {
  /** Names the record on this phone. */
  key?: keyof Row & string
  /** Those of the phone. They go with a record that is removed, unless other work names them. */
  photos?: (row: Row) => readonly Partial<PhotoRecord>[]
  /** Those among them that the form neither shows nor sends any more: the app's album takes them in before the record goes. */
  unshown?: (row: Row) => readonly Partial<PhotoRecord>[]
}

/** What somebody has begun on this phone. */
export function localRecords<Row extends object>(
  table: string,
  { key = 'saveLocalTime' as never, photos, unshown }: Options<Row> = {},
) {
  const drop = (row: Partial<Row>) => DBUtils.deleteStored(table, { [key]: row[key] })
  const find = (condition?: object): Promise<Row[]> => DBUtils.sql.select<Row>(table, condition)
  const read = async (name: Row[keyof Row]): Promise<Row | undefined> => (await find({ [key]: name }))[0]
  return {
    find: (condition?: Partial<Row>) => find(condition),
    read,
    /** Fails where there is none. */
    async open(name: Row[keyof Row]): Promise<Row> {
      const row = await read(name)
      if (!row) throw new Error(`no draft ${String(name)}`)
      return row
    },
    /** In place of the one with its key, and of those that meet the condition. */
    save: (row: Row, replaced?: Partial<Row>): Promise<void> =>
      replaced ? DBUtils.saveInPlaceOf(replaced, table, key, row) : DBUtils.saveRecords(table, key, row),
    /** Its photos stay. */
    drop,
    async remove(row: Row): Promise<void> {
      if (unshown) await movePhotosToAlbum(unshown(row))
      await drop(row)
      if (photos) await releasePhotos(photos(row)).catch(logged(table))
    },
  }
}

export type LocalRecords<Row extends object> = ReturnType<typeof localRecords<Row>>

interface Sending<Row extends QueuedRecord> extends Options<Row>, Omit<Queue<Row>, 'table' | 'waiting' | 'send'> {
  /** Posts a record, its photos first. */
  send: (row: Row, report: Report, post: PostRecord) => Promise<unknown>
}

/** The same where they are sent: at once, or with the next synchronisation while their `missionStatus` is 200. */
export function queuedRecords<Row extends QueuedRecord>(
  table: string,
  { key, photos, unshown, send, ...manners }: Sending<Row>,
) {
  const records = localRecords<Row>(table, { key, photos, unshown })
  const queue: Queue<Row> = {
    ...manners,
    table,
    waiting: WAITING,
    async send(row, report, post) {
      await send(row, report, post)
    },
  }
  return {
    ...records,
    queue,
    /** What a form takes as its `send`, and `wait` as its `queue`. */
    send: (row: Row) => sendAlone(row, (post) => send(row, noReport, post)),
    wait: (row: Row) => records.save({ ...row, ...WAITING }),
    sendWaiting: (report = noReport) => sendQueue(queue, report),
  }
}
