import * as Vant from 'vant'
import { expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import Documents from './DocumentManagement/documentManagement.vue'
import Invoices from './InvoiceRegister/index.vue'
import Deliveries from './MaterialAcceptance/list.vue'
import Courses from './School/myCourse.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: () => new Promise(() => undefined),
}))

it.each<[filter: string, page: Component]>([
  ['分类', Documents],
  ['课程类别', Courses],
  ['全部', Invoices],
  ['材料分类', Deliveries],
])('the filter %s shows a loading text until its options have arrived', async (filter, page) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(page).use(Vant)
  app.mount(root)
  memoryPhone.current.show()
  const buttons = [...root.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent.trim() === filter)!.click()
  await vi.waitFor(() => expect(root.querySelector('.filter-bar .panel')?.textContent).toContain('努力加载中'))
  app.unmount()
  root.remove()
})
