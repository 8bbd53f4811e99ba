import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import '../../../tests/support/memoryPhone'
import { NO_ID } from '@/utils/noId'
import Plans from './index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('buildings without a plan are listed one by one, although their plans have the same empty id', async () => {
  const building = (BuildingName: string, ScheduleID = NO_ID) => ({
    ScheduleID,
    BuildingName,
    OnTimeRate: 0,
    DelayCount: 0,
  })
  post.mockResolvedValue({ PostContent: [building('1#楼'), building('2#楼', 'plan'), building('3#楼')] })
  const root = document.createElement('div')
  const app = createApp(Plans).provide(routeLocationKey, { query: { ProjectID: 'p' } } as never)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() =>
    expect([...root.querySelectorAll('h3')].map(({ textContent }) => textContent)).toEqual(['1#楼', '2#楼', '3#楼']),
  )
  app.unmount()
})
