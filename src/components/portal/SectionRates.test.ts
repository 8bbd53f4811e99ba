import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import SectionRates from './SectionRates.vue'

const sections = ['一标段', '二标段'].map((name) => ({ PrimaryContractRangeID: name, PrimaryContractRangeName: name }))
vi.mock('@/services/projectPortal/sections', () => ({
  GetPageListPrimaryContractRange: () => Promise.resolve(sections),
}))

it('a bar leads to the section whose bars are in sight, also after those of another did not come', async () => {
  memoryPhone.reset()
  NativeUtil.session('areaPoint', { ProID: 'p' })
  const load = vi.fn(() => Promise.resolve({ categories: [{ name: '平整度' }], series: [['95.00']] }))
  const onPick = vi.fn()
  const root = document.createElement('div')
  const series = [{ name: '施工', color: 'red' }]
  const app = createApp({
    render: () => h(SectionRates, { visible: true, series, load, wrap: 5, rowHeight: 100, onPick }),
  })
  app.config.warnHandler = () => undefined
  app.mount(root)
  const bar = () => root.querySelector<HTMLElement>('.bar button')!
  await vi.waitFor(() => expect(bar()).toBeTruthy())
  load.mockRejectedValueOnce(new Error('cut'))
  vi.spyOn(NativeUI, 'showList').mockResolvedValueOnce(sections[1]!)
  root.querySelector<HTMLElement>('.choice')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('以下仍是一标段的数据'))
  bar().click()
  expect(onPick.mock.calls).toEqual([[{ name: '平整度' }, sections[0]]])
  app.unmount()
})
