import { expect, it, vi } from 'vitest'
import { Cell } from 'vant'
import { createApp, h } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import Schedule from './schedule.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('a node is shown with its new state after it has changed on its own page', async () => {
  const node = { ScheduleItemID: 'n', ScheduleItemName: '封顶', CompleteTime: '2026/12/31 10:00:00', AuditStatus: 1 }
  post.mockImplementation((key: string) =>
    Promise.resolve({ PostContent: key === 'GetSchedulePageList' ? { Items: [{ ScheduleID: 's' }] } : [{ ...node }] }),
  )
  NativeUtil.session('areaPoint', { ProID: 'p' })
  const root = document.createElement('div')
  createApp({ render: () => h(Schedule, { visible: true }) })
    .use(Cell)
    .mount(root)
  await vi.waitFor(() => expect(root.textContent).toContain('汇报中'))
  root.querySelector<HTMLElement>('.timeline button')!.click()
  node.AuditStatus = 2
  const opened = memoryPhone.views.find(({ address }) => address.includes('progressDetail'))!
  EventUtil.trigger(new URLSearchParams(opened.address.split('?')[1]).get('call')!)
  await vi.waitFor(() => expect(root.textContent).toContain('审核不通过'))
})
