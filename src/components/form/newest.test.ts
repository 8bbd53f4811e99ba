import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useForm } from './form'

const ui = vi.hoisted(() => ({ showDialog: vi.fn(), showWaiting: vi.fn() }))
vi.mock('@/native/ui', () => ({ NativeUI: ui }))

let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  scope = effectScope()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
afterEach(() => scope.stop())

const STAY = 0
const HERS = 1
const MINE = 2

it.each<[string, number, object | undefined]>([
  ['her value can win', HERS, { phone: '2', note: 'mine', photos: ['a', 'hers', 'mine'] }],
  ['mine can win', MINE, { phone: '3', note: 'mine', photos: ['a', 'mine', 'hers'] }],
  ['nothing is sent if I want to look first', STAY, undefined],
])(
  'a record that a colleague has also changed keeps her changes; if both have changed the same field, %s',
  async (_, answer, expected) => {
    ui.showDialog.mockResolvedValueOnce(answer)
    const send = vi.fn(() => Promise.resolve())
    const read = () => Promise.resolve({ phone: '2', photos: ['a', 'hers'] })
    const form = scope.run(() =>
      useForm({
        values: { phone: '', note: '', photos: [] as string[] },
        loadRecord: () => Promise.resolve({ phone: '1', photos: ['a'] }),
        newest: { read, lastEditor: () => ({ name: '周敏' }) },
        send,
      }),
    )!
    await vi.waitUntil(() => form.ready)
    Object.assign(form.values, { phone: '3', note: 'mine', photos: ['a', 'mine'] })
    await form.submit()
    expect(ui.showDialog.mock.lastCall![1]).toMatch(/周敏[^]*对方：“2”\n我的：“3”/)
    expect(send.mock.calls.flat()[0]).toEqual(expected)
  },
)

it.each<[string, object[]]>([
  ['taken out', []],
  ['marked as removed', [{ id: 'x', count: 1, IsDeleted: true }]],
])(
  'a line that was %s here but corrected by a colleague comes back if the user keeps her version',
  async (_, lines) => {
    ui.showDialog.mockClear().mockResolvedValueOnce(HERS)
    const send = vi.fn(() => Promise.resolve())
    const hers = [{ id: 'x', count: 2 }]
    const form = scope.run(() =>
      useForm({
        values: { lines: [] as object[] },
        loadRecord: () => Promise.resolve({ lines: [{ id: 'x', count: 1 }] }),
        newest: { read: () => Promise.resolve({ lines: hers }), idOf: ({ id }) => id },
        send,
      }),
    )!
    await vi.waitUntil(() => form.ready)
    form.values.lines = lines
    await form.submit()
    expect(ui.showDialog).toHaveBeenCalledOnce()
    expect(send.mock.calls.flat()[0]).toEqual({ lines: hers })
  },
)

it('a line from an attempt without a response is stored once, and can be corrected without a question', async () => {
  ui.showDialog.mockClear()
  let record = { note: 'a', lines: [] as object[] }
  const send = vi.fn<(values: object) => Promise<void>>().mockImplementationOnce(() => {
    record = { note: 'b', lines: [{ id: 'x', name: 'sand', count: 36 }] }
    return Promise.reject(new Error('no answer'))
  })
  const form = scope.run(() =>
    useForm({
      values: { note: '', lines: [] as object[] },
      loadRecord: () => Promise.resolve(record),
      newest: { read: () => Promise.resolve(record), idOf: ({ name }) => name },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  Object.assign(form.values, { note: 'b', lines: [{ name: 'sand', count: '36' }] })
  await form.submit()
  Object.assign(form.values, { note: 'c', lines: [{ name: 'sand', count: '20' }] })
  await form.submit()
  expect(ui.showDialog).not.toHaveBeenCalled()
  expect(send.mock.lastCall![0]).toEqual({ note: 'c', lines: [{ id: 'x', name: 'sand', count: '20' }] })
})

it('a photo from an attempt without a response can be removed even if the server lists it in another order', async () => {
  let photos = [{ FileUrl: 'hers' }]
  const send = vi.fn<(values: object) => Promise<void>>().mockImplementationOnce(() => {
    photos = [{ FileUrl: 'hers' }, { FileUrl: 'mine' }]
    return Promise.reject(new Error('no answer'))
  })
  const form = scope.run(() =>
    useForm({
      values: { photos },
      loadRecord: () => Promise.resolve({}),
      newest: { read: () => Promise.resolve({ photos }) },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  form.values.photos.unshift({ FileUrl: 'mine' })
  await form.submit()
  form.values.photos.shift()
  await form.submit()
  expect(send.mock.lastCall![0]).toEqual({ photos: [{ FileUrl: 'hers' }] })
})

it.each([
  ['no other user has changed that', 1, 0],
  ['the user confirms it against a colleague', 2, 1],
])(
  'a line from an attempt without a response is removed without a question, and so is an older one if %s',
  async (_, count, questions) => {
    ui.showDialog.mockClear().mockResolvedValueOnce(MINE)
    let record: object = { amount: 4, note: 'a', lines: [{ id: 'y', count: 1 }] }
    const send = vi.fn<(values: object) => Promise<void>>().mockImplementationOnce(() => {
      record = {
        amount: 5.5,
        note: null,
        lines: [
          { id: 'y', count },
          { id: 'x', name: 'sand', price: 0 },
        ],
      }
      return Promise.reject(new Error('no answer'))
    })
    const form = scope.run(() =>
      useForm({
        values: { amount: '', note: '', lines: [] as object[] },
        loadRecord: () => Promise.resolve(record),
        newest: { read: () => Promise.resolve(record), idOf: ({ name, id }) => name ?? id },
        send,
      }),
    )!
    await vi.waitUntil(() => form.ready)
    Object.assign(form.values, { amount: '5.50', note: '', lines: [...form.values.lines, { name: 'sand' }] })
    await form.submit()
    const corrected = { amount: '6.50', note: 'b', lines: [] }
    Object.assign(form.values, corrected)
    await form.submit()
    expect(ui.showDialog).toHaveBeenCalledTimes(questions)
    expect(send.mock.lastCall![0]).toEqual(corrected)
  },
)

it('a refused line is not mistaken for a similar line that a colleague adds', async () => {
  const lines: object[] = []
  const send = vi.fn<(values: object) => Promise<void>>().mockRejectedValueOnce({ data: { State: 2, Msg: '缺少数量' } })
  const form = scope.run(() =>
    useForm({
      values: { lines: [] as object[] },
      newest: { read: () => Promise.resolve({ lines: [...lines] }), idOf: ({ name }) => name },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  const mine = { name: 'sand', count: 20 }
  form.values.lines = [mine]
  await form.submit()
  const hers = { name: 'sand', count: 30, id: 'x' }
  lines.push(hers)
  await form.submit()
  expect(send.mock.lastCall![0]).toEqual({ lines: [mine, hers] })
})

it.each([
  ['', 1],
  ['周敏', 2],
])(
  'a correction after a lost response keeps its key, unless a colleague has changed the record since (%s)',
  async (name, keys) => {
    const send = vi
      .fn<(values: { saveLocalTime: string }) => Promise<void>>()
      .mockRejectedValueOnce(new Error('no answer'))
    const read = vi.fn().mockResolvedValueOnce({ editor: '' }).mockResolvedValue({ editor: name })
    const form = scope.run(() =>
      useForm({ values: { saveLocalTime: 'first', note: '', editor: '' }, newest: { read }, send }),
    )!
    await vi.waitUntil(() => form.ready)
    for (const note of ['a', 'b']) {
      form.values.note = note
      await form.submit()
    }
    expect(new Set(send.mock.calls.map(([{ saveLocalTime }]) => saveLocalTime)).size).toBe(keys)
  },
)

it.each<[string, string, object[], number]>([
  ['an unchanged record is sent again as it was', 'b', [{ name: 'sand' }], 1],
  ['a correction is a new request', 'c', [{ id: 'x', name: 'sand' }], 2],
])('after an attempt that has arrived without a response, %s', async (_, note, lines, keys) => {
  let record = { note: 'a', lines: [{ id: 'y', name: 'gravel' }] }
  const send = vi
    .fn<(values: { saveLocalTime: string }, tell: unknown, before: object) => Promise<void>>()
    .mockImplementationOnce(() => {
      record = { note: 'b', lines: [{ id: 'x', name: 'sand' }] }
      return Promise.reject(new Error('no answer'))
    })
  const form = scope.run(() =>
    useForm({
      values: { saveLocalTime: 'first', note: '', lines: [] as object[] },
      loadRecord: () => Promise.resolve(record),
      newest: { read: () => Promise.resolve(record), idOf: ({ name }) => name },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  Object.assign(form.values, { note: 'b', lines: [{ name: 'sand' }] })
  await form.submit()
  form.values.note = note
  await form.submit()
  const [first, last] = send.mock.calls
  expect(last![0]).toMatchObject({ note, lines })
  expect(new Set([first![0].saveLocalTime, last![0].saveLocalTime]).size).toBe(keys)
  expect(last![2], 'the record without the changes').toMatchObject(keys === 1 ? first![2] : record)
})

it("a line that is added after a refusal is sent, even if a colleague's changes were merged before", async () => {
  const send = vi.fn<(values: object) => Promise<void>>().mockRejectedValueOnce({ data: { State: 2, Msg: '缺少数量' } })
  const form = scope.run(() =>
    useForm({
      values: { note: '', lines: [] as object[] },
      newest: { read: () => Promise.resolve({ note: 'hers', lines: [] }) },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  await form.submit()
  form.values.lines.push({ name: 'sand' })
  await form.submit()
  expect(send.mock.lastCall![0]).toEqual({ note: 'hers', lines: [{ name: 'sand' }] })
})

it('changes that a colleague saves while photos are uploaded stay', async () => {
  let record = { note: 'old', photos: ['a'] }
  const send = vi.fn(() => Promise.resolve())
  const form = scope.run(() =>
    useForm({
      values: { note: '', photos: [] as string[] },
      loadRecord: () => Promise.resolve(record),
      newest: {
        read: () => Promise.resolve(record),
        sendPhotos() {
          record = { note: 'hers', photos: ['a', 'hers'] }
          return Promise.resolve()
        },
      },
      send,
    }),
  )!
  await vi.waitUntil(() => form.ready)
  form.values.photos.push('mine')
  await form.submit()
  expect(send.mock.calls.flat()[0]).toEqual({ note: 'hers', photos: ['a', 'mine', 'hers'] })
})
