import vant from 'vant'
import { expect, it } from 'vitest'
import { createApp } from 'vue'
import '../../tests/support/memoryPhone'
import App from '@/app/App.vue'
import { router } from '.'
import { goToPage } from './pageRoutes'

it('a route without a page shows that the page is not available', async () => {
  await goToPage(router, '/acceptanceArea?id=1')
  const root = document.createElement('div')
  createApp(App).use(vant).use(router).mount(root)
  expect(root.textContent).toBe('此页面暂未开放')
})
