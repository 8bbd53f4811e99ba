/*
 * Checks which page a message, a user task or a QR code leads to. The server request and the
 * database are replaced by mocks, while the table of pages comes from the application's own areas,
 * so a changed row there can fail a case here. Tests set the answers of `post` and `select` before
 * they ask for a page.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { type MessageSource, findPageOfMessage, findPageOfQrCode, findPageOfUserTask } from './businessPages'

/**
 * `vi.mock` is moved above the imports, so the mocks its factories use must be created in
 * `vi.hoisted`.
 */
const { post, select } = vi.hoisted(() => ({ post: vi.fn(), select: vi.fn() }))
vi.mock('@/app/request', () => ({ post }))
vi.mock('@/db', () => ({ DBUtils: { sql: { select } } }))

const message = (Code: number | string, more: object = {}) => ({
  PullID: 'p',
  ID: 'record',
  Code,
  Title: '',
  MsgContent: '塔吊 2#',
  Time: '',
  ...more,
})

// The reset also drops one-time answers that a failed test left behind. An empty result of
// `select` means that there is no draft.
beforeEach(() => {
  post.mockReset()
  select.mockReset().mockResolvedValue([])
})

// A null route stands for a message without a page. Code 32 has one in the list but not in a push,
// and '5' shows that codes may arrive as text.
it.each<[number | string, object, MessageSource, string | null, object?]>([
  [1, {}, 'push', 'checkProblemDetail', { id: 'record' }],
  ['5', {}, 'push', 'acceptance', { ID: 'record' }],
  [9, { ProjectID: 'project' }, 'push', 'progressManagement', { ProjectID: 'project' }],
  [12, { Type: '3' }, 'push', 'outputValuePaymentDetail', { OutputPaymentID: 'record' }],
  [16, {}, 'list', 'customerProblemsDetail', { HomeCheckProblemID: 'record', onLine: true }],
  [58, {}, 'push', 'CEIReportByDeviceInfo', { meid: 'record', title: '塔吊 2#' }],
  [998, {}, 'push', 'fieldInspection', { IsOutDate: true }],
  [999, {}, 'push', 'fieldInspection', {}],
  [32, {}, 'list', 'dsProblemDetail', { ID: 'record' }],
  [32, {}, 'push', null],
  [60, {}, 'list', null],
])(
  'a message with code %s and fields %o, opened from the %s, leads to %s',
  async (code, more, source, route, query) => {
    expect(await findPageOfMessage(message(code, more), source)).toEqual(route && { route, query, onSite: false })
  },
)

it('finds the page of a document by the type in its message, also on the web site', async () => {
  // Type 8 matches no row, and a missing type becomes NaN, which equals nothing.
  expect(await findPageOfMessage(message(12, { Type: 8 }), 'push')).toBe('unknownDocument')
  expect(await findPageOfMessage(message(12), 'push')).toBe('unknownDocument')
  expect(await findPageOfMessage(message(12, { Type: 9 }), 'push')).toEqual({
    route: 'communicate/fileApproval',
    query: { id: 'record' },
    onSite: true,
  })
})

it('opens the result of an information collection that is filled in, otherwise its form, and throws offline', async () => {
  const collection = message(51, { FillEimension: 2, InfoGetTemplateID: 'template' })
  const page = () => findPageOfMessage(collection, 'push')
  for (const PostContent of [true, 'True', 1]) {
    post.mockResolvedValueOnce({ PostContent })
    expect(await page()).toEqual({ route: 'InfoGetTaskDetail', query: { InfoGetTaskID: 'record' }, onSite: false })
  }
  // 'false' and '0' are truthy strings in JavaScript, so a plain truth test would wrongly open the
  // result page.
  for (const PostContent of [false, 'false', '0']) {
    post.mockResolvedValueOnce({ PostContent })
    expect(await page()).toMatchObject({
      route: 'IcOnlineFill',
      query: { InfoGetTaskID: 'record', FillEimension: 2, InfoGetTemplateID: 'template' },
    })
  }
  post.mockRejectedValueOnce(new Error('offline'))
  await expect(page()).rejects.toThrow('offline')
})

it('opens the draft of an acceptance from the list of messages, but not from a push', async () => {
  // The mock offers a draft in both calls. The push ignores it because drafts are looked up only
  // for the list.
  select.mockResolvedValue([{ saveLocalTime: 7 }])
  expect(await findPageOfMessage(message(5), 'list')).toMatchObject({ query: { saveLocalTime: 7 } })
  expect(await findPageOfMessage(message(5), 'push')).toMatchObject({ query: { ID: 'record' } })
})

it('finds the pages of user tasks and QR codes', async () => {
  expect(await findPageOfUserTask(15, { ID: 'a' }, false)).toMatchObject({
    query: { HomeCheckProblemID: 'a', onLine: true },
  })
  expect(await findPageOfUserTask(19, { ID: 'a' }, true)).toMatchObject({ route: 'InfoGetTaskDetail' })
  // Module 12 has no page, although 12 as a message code means a document: the two numberings are
  // separate.
  expect(await findPageOfUserTask(12, { ID: 'a' }, false)).toBeNull()
  expect(await findPageOfQrCode('issue', 'a')).toMatchObject({ query: { CheckProblemID: 'a' } })
  // Types of QR codes are compared with their case.
  expect(await findPageOfQrCode('Issue', 'a')).toBeNull()
})
