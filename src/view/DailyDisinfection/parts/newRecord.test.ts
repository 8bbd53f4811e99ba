import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { confirmLeaving } from '@/components/leaving'
import { useDisinfectionDialog } from './newRecord'

const { AntiepidemicAreaCreate } = vi.hoisted(() => ({ AntiepidemicAreaCreate: vi.fn() }))
vi.mock('@/services/epidemicPrevention', async (original) => ({
  ...(await original<object>()),
  AntiepidemicAreaCreate,
}))
vi.mock('@/components/leaving', async (original) => ({ ...(await original<object>()), confirmLeaving: vi.fn() }))
vi.mock('@/components/photoUpload', () => ({ uploadPhotos: () => Promise.resolve([{ Address: '/a.jpg' }]) }))

beforeEach(() => memoryPhone.reset())

it('closing the dialog after a lost response reloads the records, so that the user does not enter one twice', async () => {
  const reload = vi.fn()
  const entry = effectScope().run(() => useDisinfectionDialog(() => '2026-12-24', reload))!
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

it.each([
  ['a remark', { Remark: '通风两小时' }, true],
  ['a photo', { photos: [{ target: 'photo.jpg' }] }, true],
  ['nothing', {}, false],
])('going back asks the user only if he has entered something: %s', async (_, entered, isAsked) => {
  vi.mocked(confirmLeaving).mockReset().mockResolvedValue(false)
  const entry = effectScope().run(() => useDisinfectionDialog(() => '2026-12-24', vi.fn()))!
  entry.open({ AreaID: 'A', ArealName: '食堂', list: [] })
  Object.assign(entry.record, entered)
  await entry.leave()
  expect([vi.mocked(confirmLeaving).mock.calls.length > 0, entry.area.value !== null]).toEqual([isAsked, isAsked])
})
