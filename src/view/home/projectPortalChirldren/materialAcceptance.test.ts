import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { NativeUtil } from '@/native'
import MaterialAcceptance from './materialAcceptance.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('material types are sorted by pass rate, and loaded again after a failure', async () => {
  const answers = [
    { MaterialTypeName: '钢筋', AcceptanceCount: 12, PassRate: 91.67 },
    { MaterialTypeName: '水泥', AcceptanceCount: 3, PassRate: 100 },
  ]
  post
    .mockRejectedValueOnce(new Error('cut'))
    .mockImplementation((_, { PostContent: { OrderBy } }: { PostContent: { OrderBy: string } }) =>
      Promise.resolve({ PostContent: OrderBy.endsWith('asc') ? answers : [...answers].reverse() }),
    )
  NativeUtil.session('areaPoint', { ProID: 'p' })
  const root = document.createElement('div')
  const visible = ref(true)
  createApp({ render: () => h(MaterialAcceptance, { visible: visible.value }) }).mount(root)
  const rows = () =>
    [...root.querySelectorAll('tr')].map((row) => [...row.children].map(({ textContent }) => textContent).join())
  const pressed = () => root.querySelector('[aria-pressed=true]')!.textContent.trim()
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce())
  visible.value = false
  await nextTick()
  visible.value = true
  await vi.waitFor(() => expect(rows()).toEqual(['材料分类,进场批次,验收合格率', '水泥,3,100%', '钢筋,12,91.67%']))
  expect(pressed()).toBe('降序TOP10')
  root.querySelector('button')!.click()
  await vi.waitFor(() => expect(rows()[1]).toBe('钢筋,12,91.67%'))
  const orders = post.mock.calls.map(([, { PostContent }]) => (PostContent as { OrderBy: string }).OrderBy)
  expect([pressed(), orders]).toEqual(['升序TOP10', ['PassRate desc', 'PassRate desc', 'PassRate asc']])
})
