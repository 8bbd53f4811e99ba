import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { GetMyNoStatusList, type Message } from '@/services/workbench'
import { logAndReturn } from '@/utils'
import { normalizeServerValues } from '@/utils/oneForm'
import { announceMessageChange, updateOpenTaskCount } from './counts'
import { sendMessageReadMarks, loadUnsentMessageReadMarks } from './readMarks'
import { readMessage } from './reading'
import { storeNewMessages, unreadMessages } from './stored'

/** Value of `note` in notifications that the application has created itself. */
const OWN = 'front'

function decode(given: string | null | undefined): string {
  const text = given ?? ''
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/**
 * Parses the payload of a push, or of a notification that the application has created itself. Decodes the texts of a
 * push. Throws if there is no `PullID`.
 */
function readPayload(payload: string): { message: Message; isOwn: boolean } {
  const pushed = normalizeServerValues(JSON.parse(payload) as Message)
  if (!pushed.PullID) throw new Error('A push without a PullID')
  const isOwn = pushed.note === OWN
  const texts = isOwn ? {} : { Title: decode(pushed.Title), MsgContent: decode(pushed.MsgContent) }
  return { message: { ...pushed, ...texts, ISRead: false }, isOwn }
}

let lastPullID = ''

async function storePush(payload: string) {
  const { message, isOwn } = readPayload(payload)
  if (isOwn || message.PullID === lastPullID) return
  lastPullID = message.PullID
  const own = { ...message, note: OWN }
  shell.push.notify({ title: message.Title, content: message.MsgContent, payload: JSON.stringify(own) })
  if (await storeNewMessages([own])) announceMessageChange()
}

async function openPush(payload: string) {
  const { message } = readPayload(payload)
  if (document.hidden) await NativeUtil.setTopAppHandle()
  await readMessage(message, 'push')
}

let queue = Promise.resolve()

/** Returns an event handler. All handlers created here process their events one at a time, in the order of arrival. */
const inTurn = (handle: (payload: string) => Promise<void>) => (payload: string) => {
  queue = queue.then(() => handle(payload)).catch(logAndReturn('push'))
}

/** Stores the unread messages of the server that the phone doesn't have yet, and returns their number. */
async function takeUnread(): Promise<number> {
  // Reads the known messages before the request: the user may delete some meanwhile, and the response would restore
  // them.
  const held = new Set([...loadUnsentMessageReadMarks(), ...(await unreadMessages()).map(({ PullID }) => PullID)])
  // Leaves out empty entries of the server's log, which have no `PullID`.
  return storeNewMessages((await GetMyNoStatusList()).filter(({ PullID }) => PullID && !held.has(PullID)))
}

/**
 * In ms. Calls share a running request for this time. Later calls send a new one, because the first may never get a
 * response.
 */
const SHARED_REQUEST_TIME = 5000

let pull: { begunAt: number; ends: Promise<void> } | null = null

async function pullMessages() {
  void updateOpenTaskCount()
  try {
    await sendMessageReadMarks()
    if (await takeUnread()) announceMessageChange()
  } catch (error) {
    logFailure(error, '621')
  }
}

/** Reports messages that were read offline, and fetches those that the phone doesn't have yet. */
export function getMessagesHandle(): Promise<void> {
  if (isOffline()) return Promise.resolve()
  const now = performance.now()
  if (!pull || now - pull.begunAt > SHARED_REQUEST_TIME) {
    const begun = { begunAt: now, ends: pullMessages().finally(() => pull === begun && (pull = null)) }
    pull = begun
  }
  return pull.ends
}

/**
 * Starts receiving pushes, and fetches messages whenever the page is shown again. Only the workbench calls this,
 * because it stays open as long as the login.
 */
export function startReceivingMessages() {
  lastPullID = ''
  shell.on('push', inTurn(storePush))
  shell.on('pushtap', inTurn(openPush))
  const refresh = () => void getMessagesHandle()
  shell.views.current().on('show', refresh)
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) refresh()
  })
  refresh()
}
