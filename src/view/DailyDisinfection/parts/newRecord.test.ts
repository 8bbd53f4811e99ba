import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useNewRecord } from './newRecord'

const { AntiepidemicAreaCreate } = vi.hoisted(() => ({ AntiepidemicAreaCreate: vi.fn() }))
vi.mock('@/services/epidemicPrevention', async (original) => ({
  ...(await original<object>()),
  AntiepidemicAreaCreate,
}))
vi.mock('@/components/photoUpload', () => ({ uploadPhotos: () => Promise.resolve([{ Address: '/a.jpg' }]) }))

beforeEach(() => memoryPhone.reset())

it('a record whose answer got lost is looked for before somebody enters it again', async () => {
  const reload = vi.fn()
  const entry = effectScope().run(() => useNewRecord(() => '2026-12-24', reload))!
  const enter = () => {
    entry.open({ AreaID: 'A', ArealName: '食堂', list: [] })
    entry.record.photos = [{ target: 'photo.jpg' }] as never
  }
  enter()
  entry.close()
  expect(reload).not.toHaveBeenCalled()
  enter()
  AntiepidemicAreaCreate.mockRejectedValueOnce(new Error('cut'))
  await entry.submit()
  entry.close()
  expect(reload).toHaveBeenCalledTimes(1)
})
