import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import Tasks from '../needHandle.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post }))

const { NETWORK, ENUMS } = EventUtil
const asked = () => post.mock.calls.filter(([key]) => key === 'UserTaskGetMyPage').length
let app: App

beforeEach(() => {
  memoryPhone.reset()
  NETWORK.NOW = NETWORK.WIFI
  post.mockReset().mockResolvedValue({ PostContent: { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 } })
  app = createApp(Tasks)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
})
afterEach(() => app.unmount())

it('what was done without a network is seen in the list once there is one', async () => {
  await vi.waitFor(() => expect(asked()).toBeGreaterThan(0))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const before = asked()
  NETWORK.NOW = NETWORK.OFFLINE
  EventUtil.trigger(ENUMS.NET_CHANGE)
  EventUtil.trigger(ENUMS.REFRESH_LIST)
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(asked()).toBe(before)
  NETWORK.NOW = NETWORK.WIFI
  EventUtil.trigger(ENUMS.NET_CHANGE)
  await vi.waitFor(() => expect(asked()).toBe(before + 1))
})
