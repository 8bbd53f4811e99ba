import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { connectMessages, countUnreadMessages, markRead, storedMessages } from '.'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post }))

const message = (PullID: string, more: object = {}) => ({
  PullID, Code: 1, ID: `record ${PullID}`, Title: encodeURIComponent('整改 100%'), MsgContent: '', Time: '2026-05-01 08:00:00',
  ...more,
})

/** The messages that the server holds as unread. */
let unread: Map<string, object>
let refused: Set<string>
let reports: string[][]

function answer(key: string, { PostContent }: { PostContent?: unknown } = {}) {
  if (key === 'GetMyNoStatusList') return { PostContent: [...unread.values()].map((each) => JSON.stringify(each)) }
  if (key === 'UserTaskGetMyCount') return { PostContent: unread.size }
  const ids = PostContent as string[]
  reports.push(ids)
  // As the request layer rejects: with the whole answer.
  if (ids.some((id) => refused.has(id))) throw { data: { State: 2 } } as unknown as Error
  for (const id of ids) unread.delete(id)
  return { PostContent: null }
}

const signIn = (ID: string) => NativeUtil.storage('UserInfo', { ID, OrgModel: { TopOrgID: 'group' } })
const setNetwork = (state: '0' | '1') => {
  EventUtil.NETWORK.NOW = state
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
}
const push = (sent: object) => memoryPhone.emit('push', JSON.stringify(sent))
const states = async () => Object.fromEntries((await storedMessages()).map(({ PullID, ISRead }) => [PullID, ISRead]))
const settled = (expected: object) => vi.waitFor(async () => expect(await states()).toEqual(expected))
const openedPages = () => memoryPhone.views.flatMap(({ calls }) => calls)
  .filter(([name]) => name === '__setNewRouterURL__').map(([, route]) => route)

beforeEach(async () => {
  memoryPhone.reset()
  const tasks = memoryPhone.create({ id: 'needHandle', address: '_www/application/index.html#/needHandle' })
  // The page there counts whenever it hears of a change.
  tasks.exposed.set('EventUtil.trigger', countUnreadMessages)
  EventUtil.off(EventUtil.ENUMS.NET_CHANGE)
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  unread = new Map()
  refused = new Set()
  reports = []
  post.mockReset().mockImplementation((...request: Parameters<typeof answer>) =>
    new Promise((settle) => settle(answer(...request))))
  signIn('周敏')
  EventUtil.NETWORK.NOW = '1'
  connectMessages()
  // The first pull ends before the server gets its messages.
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('GetMyNoStatusList', expect.anything()))
  await new Promise((resolve) => setTimeout(resolve))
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

it('a tap opens the page, whatever else arrives, and counts down here and on the server', async () => {
  unread.set('a', message('a')).set('b', message('b'))
  push(message('b'))
  memoryPhone.emit('pushtap', JSON.stringify(message('a')))
  await settled({ a: true, b: false })
  expect(openedPages()).toEqual(['checkProblemDetail?id=record%20a'])
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['b']))
})

it.each([
  ['of an unknown document', { Code: 12, Type: 8 }, []],
  ['without a page', { Code: 60 }, ['console/messageList']],
])('a tapped message %s stays unread in the list', async (_, kind, pages) => {
  unread.set('a', message('a', kind))
  memoryPhone.emit('pushtap', JSON.stringify(unread.get('a')))
  await settled({ a: false })
  await vi.waitFor(() => expect(openedPages()).toEqual(pages))
  expect(reports).toEqual([])
})

it('reports what was read without a network once there is one, each for its own user', async () => {
  const [own, others] = [new Map([['a', message('a')], ['b', message('b')]]), new Map([['c', message('c')]])]
  unread = own
  push(message('a'))
  await settled({ a: false })
  setNetwork('0')
  await markRead(['a'])
  signIn('陈立群')
  unread = others
  setNetwork('1')
  await settled({ c: false })
  expect(reports).toEqual([])

  signIn('周敏')
  unread = own
  setNetwork('1')
  await vi.waitFor(() => expect(reports).toEqual([['a']]))
  await settled({ a: true, b: false })
})

it('one refused report holds up no other, and its message stays read', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e']
  for (const id of ids) unread.set(id, message(id))
  refused.add('c')
  setNetwork('0')
  for (const id of ids) push(message(id))
  await vi.waitFor(() => expect(memoryPhone.notifications).toHaveLength(ids.length))
  await markRead(ids)
  setNetwork('1')
  await vi.waitFor(() => expect([...unread.keys()]).toEqual(['c']))
  await settled(Object.fromEntries(ids.map((id) => [id, true])))
})

it('what was read on another phone counts down here', async () => {
  for (const id of ['a', 'b']) unread.set(id, message(id))
  setNetwork('1')
  // Both are counted once the pull is over; one that is still going on would take the next one's place.
  await vi.waitFor(() => expect(memoryPhone.badge).toBe(2))
  unread.delete('a')
  setNetwork('1')
  await settled({ a: true, b: false })
  await vi.waitFor(() => expect(memoryPhone.badge).toBe(1))
})
