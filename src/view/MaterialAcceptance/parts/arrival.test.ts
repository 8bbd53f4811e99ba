import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, shallowRef } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { materialArrivalDrafts } from '@/services/materialAcceptance'
import { useMaterialArrivalForm } from './arrival'
import type { ShownMaterialBatch } from './materialRecord'

const [types, arrive] = vi.hoisted(() => [vi.fn(), vi.fn(() => Promise.resolve())])
vi.mock('@/services/materialAcceptance', async (original) => ({
  ...(await original<object>()),
  fetchMaterialPhotoTypes: types,
  materialAcceptanceArrival: arrive,
  uploadMaterialPhotos: () => Promise.resolve([]),
  getMaterialAcceptanceDetail: () =>
    Promise.resolve({ MaterialAcceptanceModel: { Status: 1 }, ItemList: [], TrackList: [] }),
}))

afterEach(() => void vi.restoreAllMocks())

it('photo types that failed to load appear when the batch is reloaded, and photos taken before stay', async () => {
  vi.spyOn(materialArrivalDrafts, 'read').mockResolvedValue(undefined)
  vi.spyOn(materialArrivalDrafts, 'save').mockResolvedValue(undefined)
  types.mockRejectedValueOnce(new Error('no network')).mockResolvedValue([{ ParameterExtID: 't' }])
  const batch = () => ({ model: { MaterialAcceptanceID: 'm' }, items: [], seen: [] }) as unknown as ShownMaterialBatch
  const record = shallowRef(batch())
  const scope = effectScope()
  const form = scope.run(() =>
    useMaterialArrivalForm(
      () => record.value,
      () => undefined,
    ),
  )!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.pics.push({ source: '_doc/steel.jpg' })
  record.value = batch()
  await vi.waitFor(() => expect(form.values.imgTree).toEqual([{ ParameterExtID: 't', imgs: [] }]))
  expect(form.values.pics).toHaveLength(1)
  scope.stop()
})

it('counted quantities come back with the draft, and one above the planned quantity or an emptied one stays, but is not sent', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  types.mockResolvedValue([])
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const lines = (planned: Record<string, number>) =>
    Object.entries(planned).map(([id, EntryNumber]) => ({
      MaterialAcceptanceItemID: id,
      MaterialName: id,
      EntryNumber,
      ReceiptNumber: EntryNumber,
    }))
  const open = async (planned: Record<string, number>) => {
    const record = reactive({
      model: { MaterialAcceptanceID: 'm' },
      items: lines(planned),
      seen: lines(planned),
    }) as unknown as ShownMaterialBatch
    const scope = effectScope()
    const form = scope.run(() =>
      useMaterialArrivalForm(
        () => record,
        () => undefined,
      ),
    )!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    return { record, form, scope }
  }
  // A draft of an earlier version has no quantities.
  await materialArrivalDrafts.save({ MaterialAcceptanceID: 'm', Content: '过磅', pics: [], imgTree: [] })
  const first = await open({ 混凝土: 36, 螺纹钢: 12, 瓷砖: 5 })
  expect(first.record.items.map(({ ReceiptNumber }) => ReceiptNumber)).toEqual([36, 12, 5])
  first.record.items[0]!.ReceiptNumber = 3
  first.record.items[1]!.ReceiptNumber = 11
  await vi.waitFor(async () =>
    expect((await materialArrivalDrafts.read('m'))?.counted).toEqual({ 混凝土: 3, 螺纹钢: 11 }),
  )
  first.scope.stop()

  const { record, form, scope } = await open({ 螺纹钢: 10, 瓷砖: 4, 混凝土: 36 })
  expect(record.items.map(({ ReceiptNumber }) => ReceiptNumber)).toEqual([11, 4, 3])
  await form.submit()
  expect(memoryPhone.toasts.at(-1)).toBe('“螺纹钢”的实收数不能超过计划进场数 10')
  record.items[0]!.ReceiptNumber = ''
  await vi.waitFor(async () => expect((await materialArrivalDrafts.read('m'))?.counted).toMatchObject({ 螺纹钢: '' }))
  scope.stop()

  const last = await open({ 螺纹钢: 10 })
  await last.form.submit()
  expect(memoryPhone.toasts.at(-1)).toBe('请输入实收数')
  expect(arrive).not.toHaveBeenCalled()
  last.scope.stop()
})

it('a second tap after a sent arrival only reloads the batch, without sending the arrival again', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  vi.spyOn(materialArrivalDrafts, 'read').mockResolvedValue(undefined)
  vi.spyOn(materialArrivalDrafts, 'save').mockResolvedValue(undefined)
  vi.spyOn(materialArrivalDrafts, 'remove').mockResolvedValue(undefined)
  types.mockResolvedValue([])
  const person = { SupervisorID: 's', SupervisorName: '陈立群', ConstructionID: 'c', ConstructionName: '周敏' }
  const record = {
    model: { MaterialAcceptanceID: 'm', ...person },
    items: [],
    seen: [],
    tracks: [],
  } as unknown as ShownMaterialBatch
  const read = vi.fn()
  const scope = effectScope()
  const form = scope.run(() => useMaterialArrivalForm(() => record, read))!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.pics.push({ source: '_doc/steel.jpg' })
  await form.submit()
  await form.submit()
  expect([arrive.mock.calls.length, read.mock.calls.length]).toEqual([1, 2])
  scope.stop()
})
