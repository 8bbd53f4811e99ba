import { expect, it, vi } from 'vitest'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { MaterialFormPhotos } from '@/services/materialAcceptance'
import { restoreMaterialDraftPhotos } from './photoTypes'

const type = { ParameterExtID: 'wide', ParameterExtName: '全景照片' }
vi.mock('@/services/materialAcceptance', async (original) => ({
  ...(await original<object>()),
  fetchMaterialPhotoTypes: () => Promise.resolve([type]),
}))

const photo = { source: '_doc/delivery.jpg' } as unknown as GridPhoto
const typed = [{ ...type, imgs: [photo] }] as unknown as MaterialFormPhotos['imgTree']

it.each<[string, MaterialFormPhotos | undefined, MaterialFormPhotos]>([
  [
    'without a draft each photo type gets an empty group',
    undefined,
    { pics: [], imgTree: [{ ...type, imgs: [] }] as never },
  ],
  ['photos of a draft stay in the groups of their types', { pics: [], imgTree: typed }, { pics: [], imgTree: typed }],
  [
    'if a draft has only photos without a type, they stay and each type gets an empty group',
    { pics: [photo], imgTree: [] },
    { pics: [photo], imgTree: [{ ...type, imgs: [] }] as never },
  ],
])('%s', async (_, draft, photos) => {
  expect(await restoreMaterialDraftPhotos(draft, '施工单位')).toEqual(photos)
})
