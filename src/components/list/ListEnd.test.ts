import { expect, it, vi } from 'vitest'
import { Button } from 'vant'
import { createApp, h } from 'vue'
import type { PagedResult } from '@/app/request'
import '../../../tests/support/memoryPhone'
import { useList } from './list'
import ListEnd from './ListEnd.vue'

it.each([
  { byButton: false, offer: '上拉加载更多', waiting: '努力加载中' },
  { byButton: true, offer: '加载更多', waiting: '' },
])('the end of a list offers $offer, but not during a refresh', async ({ byButton, offer, waiting }) => {
  let answer = () => {}
  const load = () =>
    new Promise<PagedResult<{ id: number }>>((resolve) => {
      answer = () => resolve({ Items: [{ id: 1 }], CurrentPage: 1, TotalPages: 2, TotalItems: 2 })
    })
  const root = document.createElement('div')
  let list!: ReturnType<typeof useList<{ id: number }>>
  const app = createApp({
    setup() {
      list = useList({ id: 'id', load })
      return () => h(ListEnd, { list, byButton })
    },
  })
  app.config.warnHandler = () => undefined
  app.use(Button)
  app.mount(root)
  const reads = (text: string) => vi.waitFor(() => expect(root.textContent?.trim()).toBe(text))
  answer()
  await reads(offer)
  list.refresh()
  await reads(waiting)
  answer()
  await reads(offer)
  app.unmount()
})
