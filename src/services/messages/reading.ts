import { shell } from '@shell'
import { tellFailure } from '@/app/errorLog'
import { NativeUtil } from '@/native'
import { type MessageSource, openBusinessPage, pageOfMessage } from '@/services/businessPages'
import type { Message } from '@/services/workbench'
import { Utils } from '@/utils'
import { announceChange } from './counts'
import { keepMarks, reportMarks } from './readMarks'
import { storeAsRead } from './stored'

/** On the phone at once, on the server as soon as there is a network. */
export async function markRead(ids: readonly string[]) {
  keepMarks(ids)
  await storeAsRead(ids)
  announceChange()
  void reportMarks()
}

/** False when the message has led nowhere and stays unread. */
async function openPageOf(message: Message, source: MessageSource): Promise<boolean> {
  const page = await pageOfMessage(message, source)
  if (page === 'unknownDocument') {
    shell.toast('未知状态，请联系管理员')
    return false
  }
  if (page) await openBusinessPage(page)
  // The list itself shows all that there is to such a message.
  else if (source === 'push') NativeUtil.openPage('console/messageList')
  return Boolean(page) || source === 'list'
}

/** Opens the page of the business that the message is about. Answers whether it counts as read now. */
export async function readMessage(message: Message, source: MessageSource): Promise<boolean> {
  try {
    if (!await openPageOf(message, source)) return message.ISRead
    if (!message.ISRead) await markRead([message.PullID])
    return true
  } catch (error) {
    tellFailure(error)
    Utils.showErrorTips(error, 'readMessage')
    return message.ISRead
  }
}
