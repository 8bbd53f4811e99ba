import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import Notice from './noticeDetail.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { AnnouncementID: 'a', AnnouncementName: '停水' } }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('a withdrawn announcement shows an error', async () => {
  post.mockResolvedValue({ PostContent: { AnnouncementModel: null } })
  const app = createApp(Notice)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['请求失败!']))
  app.unmount()
})
