import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import FigureBox from './FigureBox.vue'
import { useBoardFiguresOfPeriod } from './figures'

it('if the figures of a new period fail to load, the old ones stay with a notice, and a tap on it tries again', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const load = vi.fn(() => Promise.resolve('今年的图'))
  const root = document.createElement('div')
  let figures!: ReturnType<typeof useBoardFiguresOfPeriod<string>>
  const app = createApp({
    setup() {
      figures = useBoardFiguresOfPeriod(load)
      return () => h(FigureBox, { figures }, { default: ({ data }: { data: unknown }) => String(data) })
    },
  })
  app.config.warnHandler = () => undefined
  app.mount(root)
  const reads = (text: string) => vi.waitFor(() => expect(root.textContent.replace(/\s/g, '')).toBe(text))
  await reads('上一年本年更多今年的图')

  load.mockRejectedValueOnce(new Error('cut'))
  figures.choose('上季度')
  await reads('上季度上一年本年更多获取数据失败，以下仍是此前数据，点击重试今年的图')
  load.mockResolvedValueOnce('上季度的图')
  root.querySelector<HTMLElement>('.failure')!.click()
  await reads('上季度上一年本年更多上季度的图')
  app.unmount()
})

it('without a network a notice replaces the figures, and a tap on it loads them when the network is back', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
  const load = vi.fn(() => Promise.resolve('今年的图'))
  const root = document.createElement('div')
  const app = createApp({
    setup() {
      const figures = useBoardFiguresOfPeriod(load)
      return () => h(FigureBox, { figures }, { default: ({ data }: { data: unknown }) => String(data) })
    },
  })
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(root.textContent).toContain('当前无可用网络'))
  expect(load).not.toHaveBeenCalled()
  expect(memoryPhone.toasts).toEqual([])

  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  root.querySelector<HTMLElement>('.failure')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('今年的图'))
  expect(root.textContent).not.toContain('当前无可用网络')
  app.unmount()
})
