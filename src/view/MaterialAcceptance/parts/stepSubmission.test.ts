import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../../tests/support/memoryPhone'
import { stepDrafts } from '@/services/materialAcceptance'
import { useStepSubmission } from './stepSubmission'

const query = { id: 'm', type: 'FirstTestQualific', submitType: '0' }
const type = { ParameterExtID: 'wide', ParameterExtName: '全景照片' }
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))
vi.mock('@/services/materialAcceptance', async (original) =>
  ({ ...await original<object>(), materialPhotoTypes: () => Promise.resolve([type]) }))

it.each([
  ['this verdict, taken while the types were out of reach,', '0'],
  ['the other verdict', '1'],
])('photos of a draft of %s leave each type its place', async (_, submitType) => {
  const pics = [{ source: '_doc/steel.jpg' }] as never
  vi.spyOn(stepDrafts, 'read').mockResolvedValue({ ...query, MaterialAcceptanceID: 'm', content: '', pics, imgTree: [], submitType })
  const { form } = effectScope().run(useStepSubmission)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect([form.values.pics.length, form.values.imgTree.length]).toEqual([1, 1])
})
