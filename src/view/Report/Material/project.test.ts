/*
 * Mounts the page on a simulated phone with a fake `post` and checks the first column of the
 * visible table as tabs are tapped. The responses come from `rows` by request key at the time of
 * each request, so changing `rows` affects the next load.
 */
import { expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { Tab, Tabs } from 'vant'
import '../../../../tests/support/memoryPhone'
import Deliveries from './project.vue'

/**
 * `vi.mock` is moved above the imports, so `post` has to be created in `vi.hoisted` to exist when
 * the factory uses it.
 */
const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('each tab shows its own table, and a tap on the open tab loads the table again', async () => {
  const rows: Record<string, object[]> = {
    MaterialAcceptanceGetAcceptorInfo: [
      { AcceptorID: 'a', Acceptor: '陈立群', TotalCount: 5, Hour: 4 },
      { AcceptorID: 'b', Acceptor: '何静', TotalCount: 1 },
      { AcceptorID: 'c', Acceptor: '马超', TotalCount: 2, Hour: 12.5 },
    ],
    MaterialAcceptanceGetMaterialTypeInfo: [
      { MaterialTypeID: 'm', MaterialTypeName: '钢筋', TotalCount: 5, AcceptancePassCount: 4 },
    ],
  }
  post.mockImplementation((key: string) => Promise.resolve({ PostContent: rows[key] ?? {} }))
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(Deliveries)
  for (const part of [Tab, Tabs]) app.use(part)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  const names = () => [...root.querySelectorAll('th:first-child')].map(({ textContent }) => textContent)
  const shows = (...expected: string[]) => vi.waitFor(() => expect(names()).toEqual(expected))
  const open = async (title: string) => {
    ;[...root.querySelectorAll<HTMLElement>('[role=tab]')].find(({ textContent }) => textContent === title)!.click()
    await nextTick()
  }
  // Neither the order of the response nor that of `TotalCount`: the row with 12.5 hours comes
  // first, then 4, then the one without hours.
  await shows('验收人', '马超', '陈立群', '何静')
  await open('材料分类')
  await shows('材料分类', '钢筋')
  await open('监理人员')
  await shows('验收人', '马超', '陈立群', '何静')
  rows.MaterialAcceptanceGetAcceptorInfo = []
  // This tab is open already. Only a new request can empty the table down to its heading.
  await open('监理人员')
  await shows('验收人')
  app.unmount()
})
