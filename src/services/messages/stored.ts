import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import type { Message } from '@/services/workbench'
import { recordTimeInMs } from '@/utils'
import { loadUnsentMessageReadMarks } from './readMarks'

const TABLE = 't_messages'
const KEY = 'PullID'

/** Reads all messages, newest first. Parses the time of each message only once: the list may go back years. */
export async function storedMessages(): Promise<Message[]> {
  const messages = await DBUtils.sql.select<Message>(TABLE)
  const times = new Map(messages.map((message) => [message, recordTimeInMs(message.Time)]))
  return messages.sort((one, other) => times.get(other)! - times.get(one)!)
}

export const unreadMessages = () => DBUtils.sql.select<Message>(TABLE, { ISRead: false })

/**
 * Stores the messages that the phone doesn't have yet, and returns their number. A message that was read, but not yet
 * reported to the server, is stored as read.
 */
export function storeNewMessages(messages: readonly Message[]): Promise<number> {
  const keys = messages.map(({ PullID }) => PullID)
  if (!keys.length) return Promise.resolve(0)
  return runInTransaction(undefined, async (transaction) => {
    await DBUtils.sql.create(TABLE, [KEY], null, transaction)
    const stored = await DBUtils.sql.select<Message>(TABLE, { [KEY]: keys }, transaction)
    const known = new Set(stored.map(({ PullID }) => PullID))
    const read = new Set(loadUnsentMessageReadMarks())
    const fresh = new Map(
      messages.filter(({ PullID }) => !known.has(PullID)).map((message) => [message.PullID, message]),
    )
    const rows = [...fresh.values()].map((message) => ({ ...message, ISRead: read.has(message.PullID) }))
    await DBUtils.saveRecords(TABLE, KEY, rows, transaction)
    return rows.length
  })
}

export const markStoredMessagesRead = (ids: readonly string[]) =>
  DBUtils.sql.update(TABLE, { ISRead: true }, { [KEY]: ids })

export const deleteReadMessages = () => DBUtils.sql.delete(TABLE, { ISRead: true })
