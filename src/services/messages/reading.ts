import { shell } from '@shell'
import { tellUnlessTold } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { NativeUtil } from '@/native'
import { hasPage } from '@/router/files'
import { type BusinessPage, type MessageSource, openBusinessPage, pageOfMessage } from '@/services/businessPages'
import type { Message } from '@/services/workbench'
import { Utils } from '@/utils'
import { announceChange } from './counts'
import { keepMarks, reportMarks } from './readMarks'
import { storeAsRead, storeNewMessages } from './stored'

/** On the phone at once, on the server as soon as there is a network. */
export async function markRead(ids: readonly string[]) {
  keepMarks(ids)
  // A full phone opens the page all the same.
  await storeAsRead(ids).catch(logFailure)
  announceChange()
  void reportMarks()
}

function fail(error: unknown) {
  tellUnlessTold(error)
  Utils.showErrorTips(error, 'readMessage')
}

/** The list itself shows all that there is to a message without a page. A push leaves it there for later. */
function staysUnread(page: BusinessPage | null, source: MessageSource) {
  return page ? !page.onSite && !hasPage(page.route) : source === 'push'
}

/** A phone without room for it opens the page all the same. */
async function keep(message: Message) {
  if (await storeNewMessages([message]).catch(() => 0)) announceChange()
}

async function read(message: Message, source: MessageSource): Promise<boolean> {
  const page = await pageOfMessage(message, source)
  if (page === 'unknownDocument') {
    shell.toast('未知状态，请联系管理员')
    return message.ISRead
  }
  if (source === 'push') await keep(message)
  if (page === 'unwanted') return message.ISRead
  const ISRead = message.ISRead || !staysUnread(page, source)
  if (ISRead && !message.ISRead) await markRead([message.PullID])
  else announceChange()
  // Nobody waits for the page: the next message may be opened meanwhile.
  if (page) void openBusinessPage(page).catch(fail)
  else if (source === 'push') NativeUtil.openPage('console/messageList')
  return ISRead
}

async function tryToRead(message: Message, source: MessageSource): Promise<boolean> {
  try {
    return await read(message, source)
  } catch (error) {
    fail(error)
    if (source !== 'push') return message.ISRead
    // The list of messages leads there later.
    await keep(message)
    await markRead([message.PullID])
    return true
  }
}

/** By their `PullID`. */
const beingRead = new Map<string, Promise<boolean>>()

/**
 * Opens the page of the business that the message is about. Answers whether it counts as read now. A second tap, before
 * the page has come, opens no second one.
 */
export function readMessage(message: Message, source: MessageSource): Promise<boolean> {
  const { PullID } = message
  const reading = beingRead.get(PullID) ?? tryToRead(message, source).finally(() => beingRead.delete(PullID))
  beingRead.set(PullID, reading)
  return reading
}
