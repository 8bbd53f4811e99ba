import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import { useStockForm } from './stockForm'

const service = vi.hoisted(() => ({
  neededMaterials: vi.fn(),
  stockToBegin: vi.fn(),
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

const open = () => {
  service.neededMaterials.mockResolvedValue(
    ['0', '1'].map((AntiepidemicMaterialID) => ({
      AntiepidemicMaterialID,
      Value: '9',
      NeedQuantity: 9,
      StockQuantity: null,
    })),
  )
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(useStockForm)!
}

it('whoever counts a day that a colleague has counted meanwhile is asked, and takes over her figures where he has typed none', async () => {
  service.stockToBegin.mockResolvedValueOnce(counted(false, 1, 2)).mockResolvedValue(counted(true, 3, 4))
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

it('what somebody has counted stays when he corrects the day, as often as he does', async () => {
  const days = [counted(false, 1, 2), counted(true, 3, 4), counted(true, 7, 5), counted(true, 8, 6)]
  for (const day of days) service.stockToBegin.mockResolvedValueOnce(day)
  const { form, stock } = open()
  await vi.waitFor(() => expect(stock.data).toBe(days[0]))
  form.values.lines[0]!.StockQuantity = 7
  form.values.lines[1]!.StockQuantity = null
  for (const [place, day] of days.slice(1).entries()) {
    form.values.day = `2026-03-0${place + 3}`
    await vi.waitFor(() => expect(stock.data).toBe(day))
  }
  expect(form.values.lines.map(({ StockQuantity }) => StockQuantity)).toEqual([7, 6])
})
