import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import ProgressSummary from './progressSummary.vue'

const findAcceptance = vi.hoisted(() => vi.fn(() => Promise.resolve('acceptance')))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('./parts/progressGrid', () => ({
  useAcceptanceProgressGrid: () => ({
    grid: { data: { floors: [{ FloorID: 'f' }], hasStates: true } },
    professions: [],
    chosen: { value: [] },
    columns: { value: [{ item: {}, place: 0 }] },
    statusOf: () => 1,
    findAcceptance,
  }),
}))

it('a double tap on a cell opens its acceptance only once', async () => {
  const open = vi.spyOn(NativeUtil, 'openPage')
  const root = document.createElement('div')
  const app = createApp(ProgressSummary)
  app.config.warnHandler = () => undefined
  app.mount(root)
  const cell = root.querySelector<HTMLElement>('[data-floor]')!
  cell.click()
  cell.click()
  await vi.waitFor(() => expect(open).toHaveBeenCalled())
  expect(findAcceptance).toHaveBeenCalledOnce()
  app.unmount()
})
