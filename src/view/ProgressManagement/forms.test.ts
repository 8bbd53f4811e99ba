import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import { Field } from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import Detail from './detail.vue'
import Report from './report.vue'
import Review from './review.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const opener = { parent: 'progressDetail', call: 'changed', ReviewerID: 'reviewer' }

beforeEach(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
afterEach(() => vi.restoreAllMocks())

async function writeOn(page: Component, query: object) {
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(page)
    .use(Field)
    .provide(routeLocationKey, { query: { ...opener, ...query } } as never)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(root.querySelector('textarea')).not.toBeNull())
  const text = root.querySelector('textarea')!
  text.value = '已完成'
  text.dispatchEvent(new Event('input'))
  return { app, submit: () => root.querySelector('form')!.requestSubmit() }
}

it.each<[string, Component, object, object, number]>([
  ['a report whose response was lost reloads the node', Report, {}, new Error('cut'), 1],
  ['a decision whose response was lost reloads the node', Review, { type: '1' }, new Error('cut'), 1],
  ['a refused decision does not reload the node', Review, { type: '1' }, { data: { State: 2, Msg: '不行' } }, 0],
])('going back after %s', async (_, page, query, failure, reloads) => {
  post.mockRejectedValue(failure)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const { app, submit } = await writeOn(page, query)
  submit()
  await vi.waitFor(() => expect(post).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve, 10))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  await new Promise((resolve) => setTimeout(resolve, 10))
  expect(tell.mock.calls).toEqual(Array(reloads).fill([opener.parent, opener.call, undefined]))
  app.unmount()
  post.mockReset()
})

it('a completed node is not reported without a reviewer', async () => {
  memoryPhone.reset()
  const { app, submit } = await writeOn(Report, { ReviewerID: 'null' })
  submit()
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['请选择审核人']))
  expect(post).not.toHaveBeenCalled()
  app.unmount()
})

it("after a refusal because of another user's newer report, the next attempt uses a new key", async () => {
  vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  post.mockRejectedValue({ data: { State: 8, Msg: '该节点已有新的记录' } })
  const { app, submit } = await writeOn(Report, {})
  for (const count of [1, 2]) {
    submit()
    await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(count))
    await new Promise((resolve) => setTimeout(resolve, 10))
  }
  const keys = post.mock.calls.map(([, { saveLocalTime }]) => saveLocalTime as string)
  expect(new Set(keys).size).toBe(2)
  app.unmount()
  post.mockReset()
})

it('if reloading the node after a report has failed, the next tap on the report button reloads it first', async () => {
  const node = { ScheduleItemID: 'n', AuditStatus: 8, PrincipalID: 'me', CompleteTime: '2026-12-24' }
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me' }))
  const open = vi.spyOn(NativeUtil, 'openPage').mockReturnValue(undefined as never)
  post.mockResolvedValueOnce({ PostContent: { ScheduleItemModel: node } })
  const root = document.createElement('div')
  const app = createApp(Detail).provide(routeLocationKey, { query: { id: 'n' } } as never)
  app.config.warnHandler = () => undefined
  app.mount(root)
  const report = () => vi.waitFor(() => root.querySelector<HTMLElement>('footer:not([inert]) van-button')!.click())
  await report()
  post.mockRejectedValue(new Error('cut'))
  EventUtil.trigger('_p_d_r_d_e_k_')
  await vi.waitFor(() => expect(root.querySelector('[role=alert]')).not.toBeNull())
  await report()
  expect([open.mock.calls.length, post.mock.calls.length]).toEqual([1, 3])
  app.unmount()
})
