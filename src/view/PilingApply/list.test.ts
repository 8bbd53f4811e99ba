import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import Declarations from './index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post }))

it('what is tapped in the panel counts with the next load, whatever starts it', async () => {
  post.mockResolvedValue({ PostContent: { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 } })
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(Declarations)
  // The kit's own components come with the build.
  app.config.warnHandler = () => undefined
  app.mount(root)
  const asked = () => post.mock.calls.map(([, { PostContent }]) => (PostContent as { ApplyTimeStart: string | null }).ApplyTimeStart)
  const tap = async (text: string) => vi.waitFor(() =>
    [...root.querySelectorAll('button')].find((button) => button.textContent!.trim() === text)!.click())
  await vi.waitFor(() => expect(asked()).toEqual([null]))
  await tap('筛选')
  await tap('今天')
  await tap('筛选')
  expect(asked()).toEqual([null])
  EventUtil.trigger('_p_i_r_l_')
  await vi.waitFor(() => expect(asked()).toEqual([null, expect.stringMatching(/ 00:00:00$/)]))
  app.unmount()
})
