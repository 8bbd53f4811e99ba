import { shell } from '@shell'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { loadAreas } from '@/services/areas'
import { GetMyNoStatusList, type Message } from '@/services/workbench'
import { connectMessages, countUnreadMessages, deleteReadMessages, markRead, readMessage, storedMessages } from '.'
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

/** The messages that the server holds as unread. */
let unread: Map<string, object | null>
let refused: Set<string>
let reports: string[][]

function answer(key: string, { PostContent }: { PostContent?: unknown } = {}) {
  if (key === 'GetMyNoStatusList') return { PostContent: [...unread.values()].map((each) => JSON.stringify(each)) }
  if (key === 'UserTaskGetMyCount') return { PostContent: unread.size }
  if (key === 'InfoGetFillVerificationFill') throw new Error('no answer')
  const ids = PostContent as string[]
  reports.push(ids)
  // As the request layer rejects: with the whole answer.
  if (ids.some((id) => refused.has(id))) throw { data: { State: 2 } } as unknown as Error
  for (const id of ids) unread.delete(id)
  return { PostContent: null }
}

/** The user comes back to the workbench, with a network or without. */
const comeBack = (network: '0' | '1') => {
  EventUtil.NETWORK.NOW = network
  memoryPhone.current.show()
}
const push = (sent: object) => memoryPhone.emit('push', JSON.stringify(sent))
const states = async () => Object.fromEntries((await storedMessages()).map(({ PullID, ISRead }) => [PullID, ISRead]))
const settled = (expected: object) => vi.waitFor(async () => expect(await states()).toEqual(expected))
const openedPages = () =>
  memoryPhone.views
    .flatMap(({ calls }) => calls)
    .filter(([name]) => name === '__setNewRouterURL__')
    .map(([, route]) => route)

beforeAll(loadAreas)

beforeEach(async () => {
  memoryPhone.reset()
  const tasks = memoryPhone.create({ id: 'needHandle', address: '_www/application/index.html#/needHandle' })
  // The page there counts whenever it hears of a change.
  tasks.exposed.set('EventUtil.trigger', countUnreadMessages)
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  unread = new Map()
  refused = new Set()
  reports = []
  post
    .mockReset()
    .mockImplementation((...request: Parameters<typeof answer>) => new Promise((settle) => settle(answer(...request))))
  EventUtil.NETWORK.NOW = '1'
  connectMessages()
  // The first pull ends before the server gets its messages.
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('GetMyNoStatusList', expect.anything()))
  await new Promise((resolve) => setTimeout(resolve))
})

/** A pull that is still going on would go on with the next test's database. */
afterEach(async () => {
  await getMessagesHandle()
})

it('keeps and shows a push once, however often it comes, and gets over one that nobody can read', async () => {
  unread.set('a', message('a')).set('b', message('b'))
  memoryPhone.emit('push', 'no record')
  push(message('a'))
  push(message('a'))
  push(message('b', { note: 'front' }))
  await settled({ a: false })
  await vi.waitFor(() => expect(memoryPhone.notifications).toMatchObject([{ title: '整改 100%' }]))
  await vi.waitFor(() => expect(memoryPhone.badge).toBe(1))

  await markRead(['a'])
  push(message('a'))
  push(message('b'))
  await settled({ a: true, b: false })
  await vi.waitFor(() => expect(memoryPhone.notifications).toHaveLength(2))
})

it('a push without a text shows none', async () => {
  push(message('a', { MsgContent: null }))
  await vi.waitFor(() => expect(memoryPhone.notifications).toMatchObject([{ title: '整改 100%', content: '' }]))
})

it('a tap opens the page, whatever else arrives, and counts down here and on the server', async () => {
  unread.set('a', message('a')).set('b', message('b'))
  push(message('b'))
  memoryPhone.emit('pushtap', JSON.stringify(message('a')))
  await settled({ a: true, b: false })
  expect(openedPages()).toEqual(['checkProblemDetail?id=record%20a'])
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['b']))
})

it('a hasty finger in the list opens the page once', async () => {
  push(message('a'))
  await settled({ a: false })
  const tapped = { ProjectName: '', ISRead: false, ...message('a') } as unknown as Message
  expect(await Promise.all([readMessage(tapped, 'list'), readMessage(tapped, 'list')])).toEqual([true, true])
  expect(openedPages()).toEqual(['checkProblemDetail?id=record%20a'])
})

it('the page that counts messages hears of one that was read before, too', async () => {
  const { calls } = memoryPhone.views.find(({ id }) => id === 'needHandle')!
  calls.length = 0
  await readMessage({ ProjectName: '', ISRead: true, ...message('a') } as unknown as Message, 'list')
  expect(calls).toEqual([['EventUtil.trigger', EventUtil.ENUMS.MESSAGE_CHANGE, undefined]])
})

it('a message whose page its user has not waited for stays unread', async () => {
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
    'whose page is still to come stays unread',
    { Code: 58 },
    { a: false },
    ['CEIReportByDeviceInfo?meid=record%20a&title='],
  ],
])('a tapped message %s', async (_, kind, stored, pages) => {
  memoryPhone.emit('pushtap', JSON.stringify(message('a', kind)))
  await settled(stored)
  await vi.waitFor(() => expect(openedPages()).toEqual(pages))
  expect(reports).toEqual([])
})

it('reports what was read without a network once there is one', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  push(message('a'))
  await settled({ a: false })
  comeBack('0')
  await markRead(['a'])
  expect(NativeUtil.storage('readMessagesKey')).toEqual(['a'])
  comeBack('1')
  await vi.waitFor(() => expect(reports).toEqual([['a']]))
  await settled({ a: true, b: false })
  expect(NativeUtil.storage('readMessagesKey')).toEqual([])
})

it('one refused report holds up no other, and its message stays read', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e']
  for (const id of ids) unread.set(id, message(id))
  refused.add('c')
  comeBack('0')
  for (const id of ids) push(message(id))
  await vi.waitFor(() => expect(memoryPhone.notifications).toHaveLength(ids.length))
  await markRead(ids)
  comeBack('1')
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['c']))
  await settled(Object.fromEntries(ids.map((id) => [id, true])))
})

it('stored messages stay unread when the server answers none', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  comeBack('1')
  await settled({ a: false, b: false })
  unread.clear()
  await getMessagesHandle()
  await settled({ a: false, b: false })
})

it('a push whose page nobody can tell counts as read, and leads there from the list later', async () => {
  memoryPhone.emit('pushtap', JSON.stringify(message('a', { Code: 51 })))
  await settled({ a: true })
  expect(openedPages()).toEqual([])
})

it("an empty entry of the server's log is no message, and holds up none", async () => {
  unread.set('none', null).set('a', message('a'))
  expect(await GetMyNoStatusList()).toEqual([{ ISRead: false }, { ...message('a'), ISRead: false }])
  comeBack('1')
  await settled({ a: false })
})

it('an answer that was asked for before the messages were cleared away brings none of them back', async () => {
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
  await markRead(['a'])
  await deleteReadMessages()
  await vi.waitFor(() => expect(reports).toEqual([['a']]))
  post.mockImplementation((key: string, fields: object) => Promise.resolve(answer(key, fields)))
  answerLate()
  await settled({ b: false })
})

it('a look that hangs keeps no later one from bringing the messages', async () => {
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
