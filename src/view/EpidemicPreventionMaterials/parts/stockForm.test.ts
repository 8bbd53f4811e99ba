import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { useMaterialStockForm } from './stockForm'

const service = vi.hoisted(() => ({
  readPreventionMaterialNeeds: vi.fn(),
  readPreventionStockOfDay: vi.fn(),
  readPreventionStockOfDayOrLast: vi.fn(),
  MaterialInventoryBatchSave: vi.fn(),
}))
vi.mock('@/services/epidemicPrevention', async (original) => ({ ...(await original<object>()), ...service }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { CheckDate: '2026-03-02' } }) }))

const counted = (isOfDay: boolean, ...stocks: number[]) => ({
  isOfDay,
  counts: stocks.map((StockQuantity, place) => ({
    AntiepidemicMaterialID: String(place),
    NeedQuantity: 9,
    StockQuantity,
  })),
})

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

const open = (Value = '9') => {
  service.readPreventionMaterialNeeds.mockResolvedValue(
    ['0', '1'].map((AntiepidemicMaterialID) => ({
      AntiepidemicMaterialID,
      Value,
      NeedQuantity: Value ? 9 : null,
      StockQuantity: null,
    })),
  )
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(useMaterialStockForm)!
}

it('if a colleague has counted the same day meanwhile, the user is asked, and her figures fill in those he has not typed', async () => {
  service.readPreventionStockOfDayOrLast.mockResolvedValue(counted(false, 1, 2))
  service.readPreventionStockOfDay.mockResolvedValue(counted(true, 3, 4))
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const { form, stock } = open()
  await vi.waitFor(() => expect(stock.data).toBeTruthy())
  form.values.lines[0]!.StockQuantity = 7
  await form.submit()
  expect(ask).toHaveBeenCalledOnce()
  expect(service.MaterialInventoryBatchSave.mock.lastCall![0]).toMatchObject({
    DetailList: [{ StockQuantity: 7 }, { StockQuantity: 4 }],
  })
})

it('choosing a day that has been counted replaces the typed figures; an uncounted day keeps them', async () => {
  const [first, other] = [counted(false, 1, 2), counted(true, 3, 4)]
  service.readPreventionStockOfDayOrLast.mockResolvedValueOnce(first).mockResolvedValueOnce(other)
  const { form, stock } = open('')
  await vi.waitFor(() => expect(stock.data).toBe(first))
  const figures = () => form.values.lines.map(({ NeedQuantity, StockQuantity }) => [NeedQuantity, StockQuantity])
  expect(figures()).toEqual([
    [9, 1],
    [9, 2],
  ])
  Object.assign(form.values.lines[0]!, { NeedQuantity: 5, StockQuantity: 7 })
  form.values.day = '2026-03-03'
  await vi.waitFor(() => expect(stock.data).toBe(other))
  expect(figures()).toEqual([
    [9, 3],
    [9, 4],
  ])
  Object.assign(form.values.lines[1]!, { NeedQuantity: 6, StockQuantity: 8 })
  for (const day of ['2026-03-04', '2026-03-05']) {
    const uncounted = counted(false, 3, 4)
    service.readPreventionStockOfDayOrLast.mockResolvedValue(uncounted)
    form.values.day = day
    await vi.waitFor(() => expect(stock.data).toBe(uncounted))
    expect(figures()).toEqual([
      [9, 3],
      [6, 8],
    ])
  }
  service.readPreventionStockOfDay.mockResolvedValue(counted(false))
  await form.submit()
  expect(service.MaterialInventoryBatchSave.mock.lastCall![0]).toMatchObject({
    CheckDate: '2026/03/05',
    DetailList: [
      { NeedQuantity: 9, StockQuantity: 3 },
      { NeedQuantity: 6, StockQuantity: 8 },
    ],
  })
})

it.each([
  ['a stock without its need is asked for', '', { NeedQuantity: null }, 0],
  ['a need without its stock is asked for', '', { StockQuantity: null }, 0],
  ['a material without figures is left out', '', { NeedQuantity: null, StockQuantity: null }, 1],
  ['a material with a calculated need and no stock is left out', '9', { StockQuantity: null }, 1],
])('%s', async (_, formula, emptied, isSent) => {
  service.readPreventionStockOfDayOrLast.mockResolvedValue(counted(false, 1, 2))
  service.readPreventionStockOfDay.mockResolvedValue(counted(false))
  service.MaterialInventoryBatchSave.mockClear()
  const { form, stock } = open(formula)
  await vi.waitFor(() => expect(stock.data).toBeTruthy())
  Object.assign(form.values.lines[0]!, emptied)
  await form.submit()
  expect(memoryPhone.toasts).toEqual([isSent ? '上传成功' : '请输入需求量和库存量'])
  expect(service.MaterialInventoryBatchSave.mock.calls).toMatchObject(
    isSent ? [[{ DetailList: [{ AntiepidemicMaterialID: '1' }] }]] : [],
  )
})

it('going back asks if figures were typed, even while they are being sent, but not after another day has replaced them', async () => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockClear().mockResolvedValue(-1)
  const [first, other] = [counted(false, 1, 2), counted(true, 3, 4)]
  service.readPreventionStockOfDayOrLast.mockResolvedValueOnce(first).mockResolvedValueOnce(other)
  service.readPreventionStockOfDay.mockResolvedValue(counted(false))
  service.MaterialInventoryBatchSave.mockReturnValueOnce(new Promise(() => {}))
  const { form, stock } = open('')
  const questions = async () => {
    ask.mockClear()
    pressBack()
    await Promise.resolve()
    return ask.mock.calls.length
  }
  const type = (fields: object) => Object.assign(form.values.lines[0]!, fields)
  await vi.waitFor(() => expect(stock.data).toBe(first))
  expect(await questions()).toBe(0)
  type({ StockQuantity: 7 })
  expect(await questions()).toBe(1)
  form.values.day = '2026-03-03'
  await vi.waitFor(() => expect(stock.data).toBe(other))
  expect(await questions()).toBe(0)
  type({ NeedQuantity: 5 })
  ask.mockResolvedValue(1)
  void form.submit()
  await vi.waitFor(() => expect(service.MaterialInventoryBatchSave).toHaveBeenCalled())
  ask.mockResolvedValue(-1)
  expect(await questions()).toBe(1)
})
