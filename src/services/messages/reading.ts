import { shell } from '@shell'
import { showFailureUnlessShown } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { reportRecordChange } from '@/app/recordChange'
import { NativeUtil } from '@/native'
import { hasPage } from '@/router/files'
import { type BusinessPage, type MessageSource, openBusinessPage, findPageOfMessage } from '@/services/businessPages'
import type { Message } from '@/services/workbench'
import { logHandledError } from '@/utils'
import { announceMessageChange } from './counts'
import { storeMessageReadMarks, sendMessageReadMarks } from './readMarks'
import { markStoredMessagesRead, storeNewMessages } from './stored'

/**
 * Marks messages as read on the phone, and reports them to the server. If that fails, for example without a network,
 * the next fetch of messages reports them.
 */
export async function markMessagesRead(ids: readonly string[]) {
  storeMessageReadMarks(ids)
  // Continues after an error: the page must open even if the phone is full.
  await markStoredMessagesRead(ids).catch(logFailure)
  announceMessageChange()
  void sendMessageReadMarks()
}

function fail(error: unknown) {
  showFailureUnlessShown(error)
  logHandledError(error, 'readMessage')
}

/**
 * Returns true if tapping the message doesn't show its content: the application lacks its page, or a tapped
 * notification has no page. In the list, a message without a page shows its whole text.
 */
function staysUnread(page: BusinessPage | null, source: MessageSource) {
  return page ? !page.onSite && !hasPage(page.route) : source === 'push'
}

/** Stores a message from a push. Ignores errors: the page must open even if the phone is full. */
async function keep(message: Message) {
  if (await storeNewMessages([message]).catch(() => 0)) announceMessageChange()
}

async function read(message: Message, source: MessageSource): Promise<boolean> {
  const page = await findPageOfMessage(message, source)
  if (page === 'unknownDocument') {
    shell.toast('未知状态，请联系管理员')
    return message.ISRead
  }
  if (source === 'push') await keep(message)
  if (page === 'unwanted') return message.ISRead
  const ISRead = message.ISRead || !staysUnread(page, source)
  if (ISRead && !message.ISRead) await markMessagesRead([message.PullID])
  else announceMessageChange()
  // Doesn't wait for the page, so that the user can open the next message meanwhile.
  if (page) {
    // Another user has changed the record: lists and records that are open below would show its old state.
    if (!message.ISRead) reportRecordChange(message.ID)
    // Counts the to-dos again when the page closes: the user may have done one there.
    void openBusinessPage(page)
      .then((view) => view?.on('close', announceMessageChange))
      .catch(fail)
  } else if (source === 'push') NativeUtil.openPage('console/messageList')
  return ISRead
}

async function tryToRead(message: Message, source: MessageSource): Promise<boolean> {
  try {
    return await read(message, source)
  } catch (error) {
    fail(error)
    if (source !== 'push') return message.ISRead
    // Stores the message, so that the user can open its page from the list later.
    await keep(message)
    await markMessagesRead([message.PullID])
    return true
  }
}

/** The messages that are being opened, by `PullID`. */
const beingRead = new Map<string, Promise<boolean>>()

/**
 * Opens the page for a message. Returns whether the message counts as read now. Ignores a second tap while the first
 * one is handled.
 */
export function readMessage(message: Message, source: MessageSource): Promise<boolean> {
  const { PullID } = message
  const reading = beingRead.get(PullID) ?? tryToRead(message, source).finally(() => beingRead.delete(PullID))
  beingRead.set(PullID, reading)
  return reading
}
