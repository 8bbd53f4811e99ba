import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { sendMaterialPhotos, stepDrafts } from '@/services/materialAcceptance'
import { useStepSubmission } from './stepSubmission'

const query = { id: 'm', type: 'FirstTestQualific', submitType: '0' }
const type = { ParameterExtID: 'wide', ParameterExtName: '全景照片' }
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))
vi.mock('@/services/materialAcceptance', async (original) =>
  ({ ...await original<object>(), materialPhotoTypes: () => Promise.resolve([type]) }))

it.each([
  ['this verdict, taken while the types were out of reach, stay in sight', '0', 0],
  ['the other verdict leave each type its place', '1', 1],
])('photos of a draft of %s', async (_, submitType, types) => {
  const pics = [{ source: '_doc/steel.jpg' }] as never
  vi.spyOn(stepDrafts, 'read').mockResolvedValue({ ...query, MaterialAcceptanceID: 'm', content: '', pics, imgTree: [], submitType })
  const { form } = effectScope().run(useStepSubmission)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect([form.values.pics.length, form.values.imgTree.length]).toEqual([1, types])
})

it('photos of a draft of the other verdict stay in sight, and are sent beside those by type', async () => {
  const [typed, plain] = ['_doc/typed.jpg', '_doc/plain.jpg'].map((source) => ({ source })) as never[]
  vi.spyOn(stepDrafts, 'read').mockResolvedValue(
    { ...query, MaterialAcceptanceID: 'm', content: '', pics: [plain!], imgTree: [{ ...type, imgs: [typed!] } as never], submitType: '1' })
  const { form } = effectScope().run(useStepSubmission)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect(form.values.pics).toEqual([plain, typed])
  vi.spyOn(NativeUtil, 'uploadImgs').mockImplementation(([photo]) => Promise.resolve([{ Address: photo!.source }] as never))
  form.values.imgTree[0]!.imgs.push({ source: '_doc/new.jpg' } as never)
  expect((await sendMaterialPhotos(form.values)).map(({ FileUrl, PhotoTypeID }) => [FileUrl, PhotoTypeID]))
    .toEqual([['_doc/new.jpg', 'wide'], ['_doc/plain.jpg', undefined], ['_doc/typed.jpg', undefined]])
})
