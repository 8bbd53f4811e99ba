import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { Button, Empty, Loading } from 'vant'
import '../../../tests/support/memoryPhone'
import summarySheet from './summarySheet.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { InfoGetTaskID: 'task' } }) }))
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: (_: string, { PageNumber }: { PageNumber: number }) =>
    Promise.resolve({
      Callback: [{ ColumnName: '单位', ColumnProperties: 128 }],
      PostContent: {
        Items: [{ 单位: `甲${PageNumber}` }, { 单位: `乙${PageNumber}` }],
        CurrentPage: PageNumber,
        TotalPages: 2,
        TotalItems: 4,
      },
    }),
}))
vi.mock('@/components/Table/index.vue', () => ({
  default: ({ value }: { value: { number: number; 0: string }[] }) =>
    h('p', value.map((line) => `${line.number}${line[0]}`).join(' ')),
}))

it('rows are numbered without gaps, even if the server sends small pages', async () => {
  const root = document.createElement('div')
  const app = createApp(summarySheet)
  for (const part of [Button, Empty, Loading]) app.use(part)
  app.mount(root)
  await vi.waitFor(() => root.querySelector('button')!.click())
  await vi.waitFor(() => expect(root.querySelector('p')?.textContent).toBe('1甲1 2乙1 3甲2 4乙2'))
  app.unmount()
})
