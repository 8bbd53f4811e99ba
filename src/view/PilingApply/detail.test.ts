import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import Detail from './detail.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'gone' } }) }))
vi.mock('@/app/request', async (original) => ({
  ...await original<object>(),
  post: (key: string) => Promise.resolve({ PostContent: key === 'GetPilingApplyCurrentResponse' ? { PilingApplyModel: null } : null }),
}))

it('a declaration that the server no longer has is not shown as an empty one', async () => {
  const root = document.createElement('div')
  const app = createApp(Detail)
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['获取失败']))
  expect(root.textContent).not.toContain('申报编号')
  app.unmount()
})
