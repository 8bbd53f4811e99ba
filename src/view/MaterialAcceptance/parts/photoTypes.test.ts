import { expect, it, vi } from 'vitest'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { FormPhotos } from '@/services/materialAcceptance'
import { draftedPhotos } from './photoTypes'

const type = { ParameterExtID: 'wide', ParameterExtName: '全景照片' }
vi.mock('@/services/materialAcceptance', async (original) => ({
  ...(await original<object>()),
  materialPhotoTypes: () => Promise.resolve([type]),
}))

const photo = { source: '_doc/delivery.jpg' } as unknown as GridPhoto
const typed = [{ ...type, imgs: [photo] }] as unknown as FormPhotos['imgTree']

it.each<[string, FormPhotos | undefined, FormPhotos]>([
  ['without a draft each type has its place', undefined, { pics: [], imgTree: [{ ...type, imgs: [] }] as never }],
  ['typed photos keep their places', { pics: [], imgTree: typed }, { pics: [], imgTree: typed }],
  [
    'after photos without a type each type still has its place',
    { pics: [photo], imgTree: [] },
    { pics: [photo], imgTree: [{ ...type, imgs: [] }] as never },
  ],
])('%s', async (_, draft, photos) => {
  expect(await draftedPhotos(draft, '施工单位')).toEqual(photos)
})
