import { expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import DesignBatch from './DesignChecking/companyDsDetail.vue'
import DesignProblem from './DesignChecking/dsProblemDetail.vue'
import Invoice from './InvoiceRegister/detail.vue'
import Pile from './PileFoundation/detail.vue'
import Declaration from './PilingApply/detail.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'gone', id: 'gone', InvoiceRegisterID: 'gone' } }) }))
const post = (key: string) => Promise.resolve({ PostContent: /^(Get|InvoiceRegister)/.test(key) ? {} : null })
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: (key: string) => post(key) }))

it.each<[name: string, page: Component, told: string]>([
  ['declaration', Declaration, '获取失败'],
  ['pile', Pile, '获取数据失败'],
  ['invoice', Invoice, '获取数据失败'],
  ['design problem', DesignProblem, '获取数据失败'],
  ['design batch', DesignBatch, '获取数据失败'],
])('the page of a %s that the server no longer has shows that loading has failed', async (_, page, told) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const root = document.createElement('div')
  const app = createApp(page)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(root.querySelector('van-empty')?.getAttribute('description')).toBe(told))
  app.unmount()
})
