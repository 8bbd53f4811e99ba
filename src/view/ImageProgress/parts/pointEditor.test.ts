import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useReportPointEditor } from './pointEditor'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const settle = () => new Promise((resolve) => setTimeout(resolve, 10))
const building = { BuildingID: 'b', BuildingName: '1#楼', ObjIndex: 1 }
const point = {
  ReportPointID: 'p',
  Point: '1',
  PointAddress: '{"left":1,"top":2}',
  ReportPointBuildingList: [building],
}

let outcome: () => Promise<unknown>
let close = () => {}

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  post.mockImplementation((key: string) => {
    const lists: Record<string, object[]> = { ReportPointList2: [point], BuildingList: [building] }
    return lists[key] ? Promise.resolve({ PostContent: lists[key] }) : outcome()
  })
})
afterEach(() => {
  close()
  vi.restoreAllMocks()
})

async function open() {
  let editor!: ReturnType<typeof useReportPointEditor>
  const app = createApp({
    setup: () => {
      editor = useReportPointEditor()
      return () => null
    },
  }).provide(routeLocationKey, { query: { id: 's', parent: 'list', call: 'changed' } } as never)
  app.mount(document.createElement('div'))
  close = () => app.unmount()
  await settle()
  return editor
}

const taken = () => Promise.resolve({ PostContent: null })
const lost = () => Promise.reject(new Error('cut'))
const refused = () => Promise.reject(Object.assign(new Error(), { data: { State: 2, Msg: '不行' } }))

const never = () => new Promise(() => {})

it.each<[string, 'remove' | 'submit', () => Promise<unknown>, number]>([
  ['after a point was deleted', 'remove', taken, 1],
  ['after a point may have been deleted', 'remove', lost, 1],
  ['after the deletion of a point was refused', 'remove', refused, 0],
  ['while a point is being deleted', 'remove', never, 1],
  ['after new points may have arrived', 'submit', lost, 1],
  ['after new points were refused', 'submit', refused, 0],
  ['while new points are being sent', 'submit', never, 1],
])(
  'going back %s asks only about new points, and reloads the page behind unless nothing has changed',
  async (_, act, answer, reloads) => {
    outcome = answer
    const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
    // The first button leaves the page, the second one deletes the point.
    const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(act === 'remove' ? 1 : 0)
    vi.spyOn(NativeUI, 'showInputModal').mockImplementation((_title, _type, _tip, check) => {
      check!('2')
      return Promise.resolve({ val: 2, selectData: [building] })
    })
    const editor = await open()
    if (act === 'submit') await editor.place({ left: 1, top: 1 })
    void editor[act](0)
    await settle()
    pressBack()
    await settle()
    expect([ask.mock.calls.length, tell.mock.calls]).toEqual([1, Array(reloads).fill(['list', 'changed', undefined])])
  },
)

it('a new point can not be deleted while it is being sent', async () => {
  outcome = () => new Promise(() => {})
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  vi.spyOn(NativeUI, 'showInputModal').mockResolvedValue({ val: 2, selectData: [building] })
  const editor = await open()
  await editor.place({ left: 1, top: 1 })
  void editor.submit()
  await editor.remove(1)
  expect([ask.mock.calls.length, editor.markers.value.length]).toEqual([0, 2])
})

it('new points whose response was lost are sent again with the same key, even after the deletion of another point', async () => {
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  vi.spyOn(NativeUI, 'showInputModal').mockResolvedValue({ val: 2, selectData: [building] })
  const editor = await open()
  await editor.place({ left: 1, top: 1 })
  post.mockClear()
  outcome = () => Promise.reject(new Error('cut'))
  await editor.submit()
  outcome = () => Promise.resolve({ PostContent: null })
  await editor.remove(0)
  await editor.submit()
  const sent = post.mock.calls.filter(([key]) => key === 'ReportPointCreate2') as [string, { saveLocalTime: string }][]
  expect(sent.map(([, { saveLocalTime }]) => saveLocalTime)).toEqual([expect.any(String), sent[0]![1].saveLocalTime])
})

it('a touch of the drawing with two fingers opens only one dialog', async () => {
  let cancel: (answer: null) => void = () => {}
  const ask = vi.spyOn(NativeUI, 'showInputModal').mockImplementation(
    () =>
      new Promise((resolve) => {
        cancel = resolve
      }),
  )
  const editor = await open()
  for (const asked of [1, 2]) {
    const first = editor.place({ left: 1, top: 1 })
    await settle()
    void editor.place({ left: 50, top: 50 })
    await settle()
    expect(ask).toHaveBeenCalledTimes(asked)
    cancel(null)
    await first
  }
})
