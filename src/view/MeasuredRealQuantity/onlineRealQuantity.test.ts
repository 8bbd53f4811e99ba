import { beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import vant from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { router } from '@/router'
import { goToPage } from '@/router/pageRoutes'
import { MeasureService } from '@/services/measuredQuantity'
import Result from './onlineRealQuantity.vue'

const items = vi.spyOn(MeasureService, 'GetListMeasureItem')
const record = vi.spyOn(MeasureService, 'GetSingleDetails')
const failure = () => Promise.reject(new Error('no answer'))

beforeEach(() => {
  memoryPhone.reset()
  items.mockReset().mockResolvedValue([{ MeasureItemID: 'a', Guidelines: '[0, 4] mm' }] as never)
  record.mockReset().mockResolvedValue({
    MeasureModel: { UpdateName: '高建军' },
    ImgFileList: null,
    MeasureDetailList: [{ MeasureItemID: 'a', MeasureItemName: '垂直度', Total: 8, Burst: 1, PassRate: 0.875 }],
  } as never)
})

async function open() {
  NativeUtil.session('result', {
    measureIDArr: ['m1', 'm2', null],
    measureItem: { MeasureItemID: 'i', MeasureItemName: '抹灰' },
    title: '',
  })
  await goToPage(router, '/onlineRealQuantity?session=result')
  const root = document.createElement('div')
  createApp(Result).use(vant).use(router).mount(root)
  return { root, look: (party = 0) => root.querySelectorAll<HTMLElement>('[role=tab]')[party]!.click() }
}

it('after a failed reload the counts disappear, but the name of the person who has measured stays', async () => {
  const { root, look } = await open()
  await vi.waitFor(() => expect(root.textContent).toContain('87.50%'))
  record.mockImplementation(failure)
  look()
  await vi.waitFor(() => expect(root.textContent).toContain('重新加载'))
  expect(root.textContent).toContain('高建军')
  expect(root.textContent).not.toContain('87.50%')
})

it('if the sub-items fail to load, a record appears only after a tap on its tab', async () => {
  items.mockImplementation(failure)
  const { root, look } = await open()
  await vi.waitFor(() => expect(root.textContent).toContain('重新加载'))
  expect(root.textContent).not.toContain('高建军')
  look()
  await vi.waitFor(() => expect(root.textContent).toContain('高建军'))
})

it("a party's record is loaded when the user opens its tab", async () => {
  const { root, look } = await open()
  await vi.waitFor(() => expect(root.textContent).toContain('高建军'))
  record.mockResolvedValue({ MeasureModel: { UpdateName: '周敏' }, ImgFileList: null, MeasureDetailList: [] } as never)
  look(1)
  await vi.waitFor(() => expect(root.textContent).toContain('周敏'))
  expect(record.mock.calls.map(([id]) => id)).toEqual(['m1', 'm2'])
})
