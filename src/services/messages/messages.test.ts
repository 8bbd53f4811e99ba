import { shell } from '@shell'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { loadApplicationAreas } from '@/services/areas'
import { GetMyNoStatusList, type Message } from '@/services/workbench'
import {
  startReceivingMessages,
  countUnreadMessagesAndSetBadge,
  deleteReadMessages,
  markMessagesRead,
  readMessage,
  storedMessages,
} from '.'
import { getMessagesHandle } from './pushes'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/router/files', () => ({ hasPage: (route: string) => route !== 'CEIReportByDeviceInfo' }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const message = (PullID: string, more: object = {}) => ({
  PullID,
  Code: 1,
  ID: `record ${PullID}`,
  Title: encodeURIComponent('整改 100%'),
  MsgContent: '',
  Time: '2026-05-01 08:00:00',
  ...more,
})

/** The messages that are unread on the server. */
let unread: Map<string, object | null>
let refused: Set<string>
let reports: string[][]

function answer(key: string, { PostContent }: { PostContent?: unknown } = {}) {
  if (key === 'GetMyNoStatusList') return { PostContent: [...unread.values()].map((each) => JSON.stringify(each)) }
  if (key === 'UserTaskGetMyCount') return { PostContent: unread.size }
  if (key === 'InfoGetFillVerificationFill') throw new Error('no answer')
  const ids = PostContent as string[]
  reports.push(ids)
  // The request layer, too, throws the whole response.
  if (ids.some((id) => refused.has(id))) throw { data: { State: 2 } } as unknown as Error
  for (const id of ids) unread.delete(id)
  return { PostContent: null }
}

/** Simulates that the user returns to the workbench, with a network or without. */
const comeBack = (network: '0' | '1') => {
  EventUtil.NETWORK.NOW = network
  memoryPhone.current.show()
}
const push = (message: object) => memoryPhone.emit('push', JSON.stringify(message))
const states = async () => Object.fromEntries((await storedMessages()).map(({ PullID, ISRead }) => [PullID, ISRead]))
const settled = (expected: object) => vi.waitFor(async () => expect(await states()).toEqual(expected))
const openedPages = () =>
  memoryPhone.views
    .flatMap(({ calls }) => calls)
    .filter(([name]) => name === '__setNewRouterURL__')
    .map(([, route]) => route)

beforeAll(loadApplicationAreas)

beforeEach(async () => {
  memoryPhone.reset()
  const tasks = memoryPhone.create({ id: 'needHandle', address: '_www/application/index.html#/needHandle' })
  // In the application, this page counts the messages after each change.
  tasks.exposed.set('EventUtil.trigger', countUnreadMessagesAndSetBadge)
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  unread = new Map()
  refused = new Set()
  reports = []
  post
    .mockReset()
    .mockImplementation((...request: Parameters<typeof answer>) => new Promise((settle) => settle(answer(...request))))
  EventUtil.NETWORK.NOW = '1'
  startReceivingMessages()
  // Waits until the first request for messages has ended, so that it finds none of the test.
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('GetMyNoStatusList', expect.anything()))
  await new Promise((resolve) => setTimeout(resolve))
})

/** Waits for a running request, which would otherwise write into the database of the next test. */
afterEach(async () => {
  await getMessagesHandle()
})

it('stores and shows a push once, even if it arrives again, and ignores an unreadable one', async () => {
  unread.set('a', message('a')).set('b', message('b'))
  memoryPhone.emit('push', 'no record')
  push(message('a'))
  push(message('a'))
  push(message('b', { note: 'front' }))
  await settled({ a: false })
  await vi.waitFor(() => expect(memoryPhone.notifications).toMatchObject([{ title: '整改 100%' }]))
  await vi.waitFor(() => expect(memoryPhone.badge).toBe(1))

  await markMessagesRead(['a'])
  push(message('a'))
  push(message('b'))
  await settled({ a: true, b: false })
  await vi.waitFor(() => expect(memoryPhone.notifications).toHaveLength(2))
})

it('a push without a text shows a notification with its title only', async () => {
  push(message('a', { MsgContent: null }))
  await vi.waitFor(() => expect(memoryPhone.notifications).toMatchObject([{ title: '整改 100%', content: '' }]))
})

it('a tap on a notification opens the page, and marks the message as read on the phone and on the server', async () => {
  unread.set('a', message('a')).set('b', message('b'))
  push(message('b'))
  memoryPhone.emit('pushtap', JSON.stringify(message('a')))
  await settled({ a: true, b: false })
  expect(openedPages()).toEqual(['checkProblemDetail?id=record%20a'])
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['b']))
})

it('two quick taps on a message open its page once', async () => {
  push(message('a'))
  await settled({ a: false })
  const tapped = { ProjectName: '', ISRead: false, ...message('a') } as unknown as Message
  expect(await Promise.all([readMessage(tapped, 'list'), readMessage(tapped, 'list')])).toEqual([true, true])
  expect(openedPages()).toEqual(['checkProblemDetail?id=record%20a'])
})

it('opening an unread message tells the pages below that its record has changed', async () => {
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/list' })
  await readMessage({ ProjectName: '', ISRead: false, ...message('a') } as unknown as Message, 'list')
  expect(list.calls).toContainEqual(['EventUtil.trigger', 'record_change', { id: 'record a' }])
})

it('opening a message that was read before also updates the page that counts the messages', async () => {
  const { calls } = memoryPhone.views.find(({ id }) => id === 'needHandle')!
  calls.length = 0
  await readMessage({ ProjectName: '', ISRead: true, ...message('a') } as unknown as Message, 'list')
  expect(calls).toEqual([['EventUtil.trigger', EventUtil.ENUMS.MESSAGE_CHANGE, undefined]])
})

it('a message stays unread if the user closes the waiting layer before its page opens', async () => {
  vi.useFakeTimers()
  post.mockImplementationOnce(() => new Promise(() => undefined))
  const tapped = { ...message('a', { Code: 51 }), ProjectName: '', ISRead: false } as Message
  const isRead = readMessage(tapped, 'list')
  await vi.advanceTimersByTimeAsync(5000)
  memoryPhone.views.find((view) => view.layer)!.close()
  vi.useRealTimers()
  expect([await isRead, openedPages(), reports]).toEqual([false, [], []])
})

it.each([
  ['of an unknown document is not kept', { Code: 12, Type: 8 }, {}, []],
  ['without a page stays unread in the list', { Code: 60 }, { a: false }, ['console/messageList']],
  [
    'whose page the application does not have yet stays unread',
    { Code: 58 },
    { a: false },
    ['CEIReportByDeviceInfo?meid=record%20a&title='],
  ],
])('a message tapped as a notification %s', async (_, kind, stored, pages) => {
  memoryPhone.emit('pushtap', JSON.stringify(message('a', kind)))
  await settled(stored)
  await vi.waitFor(() => expect(openedPages()).toEqual(pages))
  expect(reports).toEqual([])
})

it('reports messages that were read offline once there is a network', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  push(message('a'))
  await settled({ a: false })
  comeBack('0')
  await markMessagesRead(['a'])
  expect(NativeUtil.storage('readMessagesKey')).toEqual(['a'])
  comeBack('1')
  await vi.waitFor(() => expect(reports).toEqual([['a']]))
  await settled({ a: true, b: false })
  expect(NativeUtil.storage('readMessagesKey')).toEqual([])
})

it('a message whose report is refused stays read, and the reports of others arrive', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e']
  for (const id of ids) unread.set(id, message(id))
  refused.add('c')
  comeBack('0')
  for (const id of ids) push(message(id))
  await vi.waitFor(() => expect(memoryPhone.notifications).toHaveLength(ids.length))
  await markMessagesRead(ids)
  comeBack('1')
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['c']))
  await settled(Object.fromEntries(ids.map((id) => [id, true])))
})

it('stored messages stay unread when the server returns no messages', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  comeBack('1')
  await settled({ a: false, b: false })
  unread.clear()
  await getMessagesHandle()
  await settled({ a: false, b: false })
})

it('a tapped notification whose page can not be determined is stored as read', async () => {
  memoryPhone.emit('pushtap', JSON.stringify(message('a', { Code: 51 })))
  await settled({ a: true })
  expect(openedPages()).toEqual([])
})

it("an empty entry of the server's log is ignored, and the other messages arrive", async () => {
  unread.set('none', null).set('a', message('a'))
  expect(await GetMyNoStatusList()).toEqual([{ ISRead: false }, { ...message('a'), ISRead: false }])
  comeBack('1')
  await settled({ a: false })
})

it('a late response does not restore messages that the user has deleted meanwhile', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  comeBack('0')
  push(message('a'))
  await settled({ a: false })
  const asked = [...unread.values()].map((each) => JSON.stringify(each))
  let answerLate = () => {}
  post.mockImplementation((key: string, fields: object) =>
    key === 'GetMyNoStatusList'
      ? new Promise((resolve) => (answerLate = () => resolve({ PostContent: asked })))
      : Promise.resolve(answer(key, fields)),
  )
  comeBack('1')
  await vi.waitFor(() => expect(post).toHaveBeenLastCalledWith('GetMyNoStatusList', expect.anything()))
  await markMessagesRead(['a'])
  await deleteReadMessages()
  await vi.waitFor(() => expect(reports).toEqual([['a']]))
  post.mockImplementation((key: string, fields: object) => Promise.resolve(answer(key, fields)))
  answerLate()
  await settled({ b: false })
})

it('a request that hangs does not keep a later one from fetching the messages', async () => {
  const hanging: (() => void)[] = []
  post.mockImplementationOnce(() => new Promise((resolve) => hanging.push(() => resolve({ PostContent: 0 }))))
  post.mockImplementationOnce(() => new Promise((resolve) => hanging.push(() => resolve({ PostContent: [] }))))
  unread.set('a', message('a'))
  const now = vi.spyOn(performance, 'now')
  now.mockReturnValue(0)
  comeBack('1')
  await vi.waitFor(() => expect(hanging).toHaveLength(2))
  now.mockReturnValue(20_000)
  comeBack('1')
  await settled({ a: false })
  now.mockRestore()
  for (const end of hanging) end()
})
