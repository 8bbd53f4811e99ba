import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import type { PagedResult } from '@/app/request'
import '../../../tests/support/memoryPhone'
import { useList } from './list'
import ListEnd from './ListEnd.vue'

it('offers more rows only while the list can go on', async () => {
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
      return () => h(ListEnd, { list })
    },
  })
  app.config.warnHandler = () => undefined
  app.mount(root)
  const reads = (text: string) => vi.waitFor(() => expect(root.textContent).toBe(text))
  answer()
  await reads('上拉加载更多')
  list.refresh()
  await reads('努力加载中')
  answer()
  await reads('上拉加载更多')
  app.unmount()
})
