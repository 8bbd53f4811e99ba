import { beforeEach, expect, it, vi } from 'vitest'
import { logUncaughtError, errorPlace, Utils } from '.'

const create = vi.hoisted(() => vi.fn())
vi.mock('@/db', () => ({ DBUtils: { sql: { create } } }))

const written = () => create.mock.calls[0]?.[2] as Record<string, unknown> | undefined

beforeEach(() => {
  create.mockReset().mockRejectedValue(new Error('disk full'))
})

it('logs a text with the default place', () => {
  Utils.showErrorTips('broken')
  expect(create).toHaveBeenCalledWith(
    't_debug_log',
    ['errmsg', 'trigger', 'errline', 'errcolumn', 'error', 'bugtime'],
    {
      errmsg: 'broken',
      trigger: 'not find',
      errline: '0',
      errcolumn: 1,
      error: '',
      bugtime: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3}$/),
    },
  )
})

it.each([undefined, null, 5, true, new Error('no such table: t_rooms')])('logs nothing for %s', (error) => {
  Utils.showErrorTips(error)
  expect(create).not.toHaveBeenCalled()
})

it('logs a record that contains itself without throwing', () => {
  const record: Record<string, unknown> = {}
  Utils.showErrorTips(Object.assign(record, { record }))
  expect(written()?.errmsg).toBe('[object Object]')
})

const url = 'https://server.test/Room/Get'

it.each([
  ['an error', Object.assign(new Error('lost'), { code: 7 }), 'lost'],
  ['a refusal', { data: { State: 2, Msg: '已作废' }, config: { url, data: 'hidden' } }, '已作废'],
  ['a failure whose answer is empty', { data: {}, Msg: '已作废' }, '已作废'],
  ['a refusal without a text', { data: { State: 8 }, config: { url, data: 'hidden' } }, `State 8 ${url}`],
  ['a login without a user', { data: { State: 1, Msg: 'hidden' }, config: { url } }, `State 1 ${url}`],
  ['a record', { step: 3, Token: 'hidden', PostContent: { name: 'hidden' } }, '{"step":3}'],
  ['an address', `${url}?token=hidden&type=2 failed`, `${url}?token=…&type=2 failed`],
  ['a request in a text', '{"Token":"hidden","Password": "hidden"}', '{"Token":"…","Password": "…"}'],
])('leaves secrets and entered data out when it logs %s', (_, error, text) => {
  Utils.showErrorTips(error)
  expect(written()?.errmsg).toBe(text)
  expect(JSON.stringify(written())).not.toContain('hidden')
})

it.each([
  [
    'TypeError: x is undefined at http://a:1:2\n    at load (https://a.test:8080/assets/page-1.js:12:40)\n    at b.js:1:1',
    12,
  ],
  ['TypeError: x\n    at async https://a.test:8080/assets/page-1.js:7:40', 7],
  ['load@https://a.test:8080/assets/page-1.js:3:40\n@https://a.test/b.js:1:1', 3],
  [undefined, null],
])('finds the place of an error in its stack', (stack, line) => {
  const place = line && { trigger: 'https://a.test:8080/assets/page-1.js', line, column: 40 }
  expect(errorPlace({ stack })).toEqual(place)
})

it('logs where an uncaught error arose', () => {
  logUncaughtError(new TypeError('x is undefined'), { trigger: 'app.js', line: 12, column: 4 })
  expect(written()).toMatchObject({
    errmsg: 'x is undefined',
    trigger: 'app.js',
    errline: 12,
    errcolumn: 4,
    error: { name: 'TypeError' },
  })
})
