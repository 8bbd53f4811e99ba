import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef } from 'vue'
import type { RingChart } from './chart'
import ChartView from './ChartView.vue'

vi.mock('./drawing', () => ({ drawChart: () => ({ destroy: () => undefined }) }))

it('the legend names the slices in their order, even if several have the same name', async () => {
  const ring = (...names: string[]): RingChart => ({
    kind: 'doughnut',
    slices: names.map((name) => ({ name, value: 1, color: '#fff' })),
  })
  const chart = shallowRef(ring('墙砖', '其他', '塔吊', '其他', '电缆'))
  const root = document.createElement('div')
  const app = createApp({ render: () => h(ChartView, { chart: chart.value, label: '问题类型', legend: true }) })
  app.component('VanEmpty', {}).mount(root)
  chart.value = ring('其他', '电缆', '其他', '墙砖')
  await nextTick()
  expect(Array.from(root.querySelectorAll('li'), ({ textContent }) => textContent)).toEqual([
    '其他',
    '电缆',
    '其他',
    '墙砖',
  ])
})
