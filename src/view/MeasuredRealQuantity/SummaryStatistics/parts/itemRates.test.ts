import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../../../tests/support/memoryPhone'
import type { MeasureItem } from '@/services/measuredQuantity'
import { useMeasureItemPassRates } from './itemRates'

const ui = vi.hoisted(() => ({ showList: vi.fn(), showWaiting: () => ({ close: () => Promise.resolve() }) }))
vi.mock('@/native/ui', () => ({ NativeUI: ui }))

const [walls, floors] = ['walls', 'floors'].map((MeasureItemID) => ({ MeasureItemID }) as MeasureItem)

it.each([
  ['another item', floors, ['walls', 'floors']],
  ['the same item again', walls, ['walls', 'walls']],
  ['no item', null, ['walls']],
])('loads the right rates after the user has chosen %s', async (_, chosen, asked) => {
  const rates = vi.fn(({ MeasureItemID }: MeasureItem) => Promise.resolve([MeasureItemID]))
  const source = effectScope().run(() =>
    useMeasureItemPassRates({ items: () => Promise.resolve([walls!, floors!]), rates }),
  )!
  await vi.waitUntil(() => source.rates.data)
  ui.showList.mockResolvedValue(chosen)
  await source.switchItem()
  await vi.waitUntil(() => !source.rates.loading && source.rates.data?.[0] === asked.at(-1))
  expect(rates.mock.calls.map(([item]) => item.MeasureItemID)).toEqual(asked)
})
