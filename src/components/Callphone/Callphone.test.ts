import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import Callphone from './index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const openOutside = vi.fn()
Object.assign(shell, { openOutside })
const ask = vi.spyOn(NativeUI, 'showDialog')
let app: App | undefined

beforeEach(() => {
  memoryPhone.reset()
  for (const each of [openOutside, ask, post]) each.mockReset()
  ask.mockResolvedValue(1)
  EventUtil.NETWORK.NOW = '1'
})
afterEach(() => app?.unmount())

function show(props: { value?: string; phoneNumber?: string | number }) {
  const page = document.createElement('div')
  app = createApp(Callphone, props)
  app.config.warnHandler = () => undefined
  app.mount(page)
  return page.querySelector('button')
}

it.each([
  ['the given number', { value: 'a', phoneNumber: 13800000001 }, '', 'tel:13800000001'],
  ['a number without the text behind it', { phoneNumber: '0571-8888 6666转801' }, '', 'tel:057188886666'],
  ['a number in full-width characters', { phoneNumber: '（0571）8888－6666' }, '', 'tel:057188886666'],
  ['the number of the account, if none is given', { value: 'a' }, '13900000002', 'tel:13900000002'],
])('calls %s', async (_, props, Msg, address) => {
  post.mockResolvedValue({ Msg })
  show(props)!.click()
  await vi.waitFor(() => expect(openOutside).toHaveBeenCalledWith(address))
  expect(post).toHaveBeenCalledTimes(Msg ? 1 : 0)
})

it.each([
  ['the account has no number', '1', '', '查不到手机号码', 1],
  ['the server returns no number', '1', null, '查不到手机号码', 1],
  ['there is no network', '0', '', '当前无可用网络', 0],
] as const)('shows a message and calls no number when %s', async (_, network, Msg, toast, requests) => {
  EventUtil.NETWORK.NOW = network
  post.mockResolvedValue({ Msg })
  show({ value: 'a' })!.click()
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual([toast]))
  expect([post.mock.calls.length, openOutside.mock.calls.length]).toEqual([requests, 0])
})

it("doesn't call if the user cancels, and shows no button without a person", async () => {
  ask.mockResolvedValue(0)
  show({ phoneNumber: '1' })!.click()
  await vi.waitFor(() => expect(ask).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve))
  expect(openOutside).not.toHaveBeenCalled()
  app?.unmount()
  expect(show({ value: '00000000-0000-0000-0000-000000000000' })).toBeNull()
})

it('looks the number up again at the next tap after the user has closed the waiting layer', async () => {
  vi.useFakeTimers()
  post.mockReturnValue(new Promise(() => {}))
  const button = show({ value: 'a' })!
  button.click()
  await vi.advanceTimersByTimeAsync(1000)
  memoryPhone.views.find((view) => view.layer)!.close()
  await vi.advanceTimersByTimeAsync(0)
  button.click()
  expect(post).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
