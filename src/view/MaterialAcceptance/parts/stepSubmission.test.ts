import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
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

it('a draft keeps the key under which it was sent before', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const draft = { ...query, MaterialAcceptanceID: 'm', content: '合格', pics: [], imgTree: [{ ...type, imgs: [{ source: '_doc/steel.jpg' }] }] } as never
  vi.spyOn(stepDrafts, 'read').mockResolvedValue(draft)
  vi.spyOn(stepDrafts, 'save').mockResolvedValue(undefined as never)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([])
  const keys: unknown[] = []
  http.defaults.adapter = (config) => {
    keys.push((JSON.parse(config.data as string) as { saveLocalTime: unknown }).saveLocalTime)
    return Promise.reject(new Error('cut'))
  }
  for (let opening = 0; opening < 2; opening++) {
    const { form } = effectScope().run(useStepSubmission)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    form.values.content += '。'
    await form.submit()
  }
  expect(keys).toEqual([expect.any(String), keys[0]])
})
