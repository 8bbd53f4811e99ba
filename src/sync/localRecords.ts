import { DBUtils } from '@/db'
import { releasePhotos } from '@/native/photos/owners'
import type { PhotoRecord } from '@/native/photos/records'
import { Utils } from '@/utils'
import type { Report } from './area'
import { type PostRecord, type Queue, type QueuedRecord, sendAlone, sendQueue, WAITING } from './queue'
import { noReport } from './store'

interface Options<Row extends object> {
  /** Names the record on this phone. */
  key?: keyof Row & string
  /** Those of the phone. They go with a record that is removed, unless other work names them. */
  photos?: (row: Row) => readonly Partial<PhotoRecord>[]
}

/** What somebody has begun on this phone. */
export function localRecords<Row extends object>(table: string, { key = 'saveLocalTime' as never, photos }: Options<Row> = {}) {
  const drop = (row: Row) => DBUtils.deleteStored(table, { [key]: row[key] })
  return {
    read: async (name: Row[keyof Row]): Promise<Row | undefined> =>
      (await DBUtils.sql.select<Row>(table, { [key]: name }))[0],
    save: (row: Row): Promise<void> => DBUtils.saveRecords(table, key, row),
    /** Its photos stay. */
    drop,
    async remove(row: Row): Promise<void> {
      await drop(row)
      if (photos) await releasePhotos(photos(row)).catch((error: unknown) => Utils.showErrorTips(error, table))
    },
  }
}

export type LocalRecords<Row extends object> = ReturnType<typeof localRecords<Row>>

interface Sending<Row extends QueuedRecord, Answer> extends Options<Row>, Omit<Queue<Row>, 'table' | 'waiting' | 'send'> {
  /** Posts a record, its photos first. */
  send: (row: Row, report: Report, post: PostRecord) => Promise<Answer>
  /** What the phone changes once a record that waited has arrived. */
  settle?: (row: Row, answer: Answer) => ReturnType<Queue<Row>['send']>
}

/** The same where they are sent: at once, or with the next synchronisation while their `missionStatus` is 200. */
export function queuedRecords<Row extends QueuedRecord, Answer>(
  table: string, { key, photos, send, settle, ...manners }: Sending<Row, Answer>,
) {
  const records = localRecords<Row>(table, { key, photos })
  const queue: Queue<Row> = {
    ...manners, table, waiting: WAITING,
    async send(row, report, post) {
      const answer = await send(row, report, post)
      return settle?.(row, answer)
    },
  }
  return {
    ...records,
    queue,
    send: (row: Row, report = noReport): Promise<Answer> => sendAlone(row, (post) => send(row, report, post)),
    /** For the next synchronisation. */
    wait: (row: Row) => records.save({ ...row, ...WAITING }),
    sendWaiting: (report = noReport) => sendQueue(queue, report),
  }
}
