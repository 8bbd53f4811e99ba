/*
 * Checks with a replaced `post` that repeated network events lead to one request for the storage's
 * address.
 */
import { expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { requestStorageAddressOnceOnline } from './authorization'

const post = vi.hoisted(() => vi.fn(() => Promise.resolve({ PostContent: { OssUrl: 'https://files.test/' } })))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('without a login, the address of the storage is requested once, however often the network changes', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  requestStorageAddressOnceOnline()
  // Nothing waits between the events: `hasFreshAddress` is still false at the second, so the check
  // inside `findStorage` must stop it.
  for (let times = 0; times < 2; times++) EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  await new Promise((resolve) => setTimeout(resolve))
  expect(post.mock.calls).toEqual([['getOSSConfig', { PostContent: 'public' }]])
})
