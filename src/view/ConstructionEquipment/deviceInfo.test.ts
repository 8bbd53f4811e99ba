import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import '../../../tests/support/memoryPhone'
import DeviceInfo from './deviceInfo.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it.each([null, { MechanicalEquipmentModel: null }])(
  'a machine that no longer exists shows a failure instead of loading for ever: %o',
  async (PostContent) => {
    post.mockResolvedValue({ PostContent })
    const root = document.createElement('div')
    const app = createApp(DeviceInfo).provide(routeLocationKey, { query: { meid: 'm' } } as never)
    // Hides warnings about components of the UI library that this test doesn't register.
    app.config.warnHandler = () => undefined
    app.mount(root)
    await vi.waitFor(() => expect(root.querySelector('[role=alert]')?.getAttribute('description')).toBe('获取数据失败'))
    app.unmount()
  },
)
