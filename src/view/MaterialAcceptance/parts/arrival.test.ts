import { expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { arrivalDrafts } from '@/services/materialAcceptance'
import { useArrival } from './arrival'
import type { ShownMaterial } from './materialRecord'

const types = vi.hoisted(() => vi.fn())
vi.mock('@/services/materialAcceptance', async (original) => ({ ...await original<object>(), materialPhotoTypes: types }))

it('photo types that were out of reach have their places once the batch is loaded anew, also after photos without one', async () => {
  vi.spyOn(arrivalDrafts, 'read').mockResolvedValue(undefined)
  vi.spyOn(arrivalDrafts, 'save').mockResolvedValue(undefined as never)
  types.mockRejectedValueOnce(new Error('no network')).mockResolvedValue([{ ParameterExtID: 't' }])
  const batch = () => ({ model: { MaterialAcceptanceID: 'm' } }) as ShownMaterial
  const record = shallowRef(batch())
  const scope = effectScope()
  const form = scope.run(() => useArrival(() => record.value, () => undefined))!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.pics.push({ source: '_doc/steel.jpg' } as never)
  record.value = batch()
  await vi.waitFor(() => expect(form.values.imgTree).toEqual([{ ParameterExtID: 't', imgs: [] }]))
  expect(form.values.pics).toHaveLength(1)
  scope.stop()
})
