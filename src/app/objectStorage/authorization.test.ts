import { expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { connectObjectStorage } from './authorization'

const post = vi.hoisted(() => vi.fn(() => Promise.resolve({ PostContent: { OssUrl: 'https://files.test/' } })))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('a phone without a login asks once where the storage is, however often it hears of its network', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  connectObjectStorage()
  for (let times = 0; times < 2; times++) EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  await new Promise((resolve) => setTimeout(resolve))
  expect(post.mock.calls).toEqual([['getOSSConfig', { PostContent: 'public' }]])
})
