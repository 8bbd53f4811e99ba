import { expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { EventUtil } from '@/app/events'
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

it('photo types that failed to load appear when the batch is reloaded, and photos taken before stay', async () => {
  vi.spyOn(materialArrivalDrafts, 'read').mockResolvedValue(undefined)
  vi.spyOn(materialArrivalDrafts, 'save').mockResolvedValue(undefined)
  types.mockRejectedValueOnce(new Error('no network')).mockResolvedValue([{ ParameterExtID: 't' }])
  const batch = () => ({ model: { MaterialAcceptanceID: 'm' } }) as ShownMaterialBatch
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
