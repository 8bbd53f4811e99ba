import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { NativeUtil } from '@/native'
import { GetMyNoStatusList, type Message } from '@/services/workbench'
import { logged } from '@/utils'
import { inOneForm } from '@/utils/oneForm'
import { announceChange, countOpenTasks } from './counts'
import { reportMarks, waitingMarks } from './readMarks'
import { readMessage } from './reading'
import { storeNewMessages, unreadMessages } from './stored'

/** Marks the payload of a notification that this application has made itself. */
const OWN = 'front'

function decode(given: string | null | undefined): string {
  const text = given ?? ''
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The texts of a push travel encoded. */
function readPayload(payload: string): { message: Message; isOwn: boolean } {
  const pushed = inOneForm(JSON.parse(payload) as Message)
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
  if (await storeNewMessages([own])) announceChange()
}

async function openPush(payload: string) {
  const { message } = readPayload(payload)
  if (document.hidden) await NativeUtil.setTopAppHandle()
  await readMessage(message, 'push')
}

let queue = Promise.resolve()

/** One after the other, in the order in which they came. */
const inTurn = (handle: (payload: string) => Promise<void>) => (payload: string) => {
  queue = queue.then(() => handle(payload)).catch(logged('push'))
}

/** Those that the phone holds already stay as they are, whatever the server leaves out. */
async function takeUnread(): Promise<number> {
  // While the server answers, the user may read these and clear them away.
  const held = new Set([...waitingMarks(), ...(await unreadMessages()).map(({ PullID }) => PullID)])
  // An empty entry of the server's log comes as a record without anything in it.
  return storeNewMessages((await GetMyNoStatusList()).filter(({ PullID }) => PullID && !held.has(PullID)))
}

/** Events that come together wish for the same look. A later one doesn't wait for an answer that may never come. */
const TOGETHER = 5000

let pull: { begunAt: number; ends: Promise<void> } | null = null

async function pullMessages() {
  void countOpenTasks()
  try {
    await reportMarks()
    if (await takeUnread()) announceChange()
  } catch (error) {
    logFailure(error, '621')
  }
}

/** Reports what was read without a network, and brings the messages that the phone doesn't hold yet. */
export function getMessagesHandle(): Promise<void> {
  if (isOffline()) return Promise.resolve()
  const now = performance.now()
  if (!pull || now - pull.begunAt > TOGETHER) {
    const begun = { begunAt: now, ends: pullMessages().finally(() => pull === begun && (pull = null)) }
    pull = begun
  }
  return pull.ends
}

/** The page that lives as long as the login receives the pushes, and keeps up with the server. */
export function connectMessages() {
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
