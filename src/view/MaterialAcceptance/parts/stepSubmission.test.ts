import type { InternalAxiosRequestConfig } from 'axios'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http, installRequestLayer } from '@/app/request'
import { NativeUtil } from '@/native'
import * as album from '@/native/photos/album'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
import { supervisorCheckDrafts } from '@/services/materialAcceptance'
import { useMaterialStepForm } from './stepSubmission'

const query = { id: 'm', type: 'FirstTestQualific', submitType: '0', seen: '' }
const type = { ParameterExtID: 'wide', ParameterExtName: '全景照片' }
installRequestLayer({ returnToLogin: () => Promise.resolve() })
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))
vi.mock('@/services/materialAcceptance', async (original) => ({
  ...(await original<object>()),
  fetchMaterialPhotoTypes: () => Promise.resolve([type]),
}))

const answer = (PostContent: object, config: InternalAxiosRequestConfig) =>
  Promise.resolve({ data: JSON.stringify({ State: 1, PostContent }), status: 200, statusText: '', headers: {}, config })

let scope = effectScope()
const leave = () => {
  scope.stop()
  scope = effectScope()
}
afterEach(leave)

it.each([
  ['the same verdict', '0'],
  ['the other verdict', '1'],
])(
  'a draft of %s with photos without types opens with these and an empty group for each type',
  async (_, submitType) => {
    const pics = [{ source: '_doc/steel.jpg' }] as never
    vi.spyOn(supervisorCheckDrafts, 'open').mockResolvedValue({
      ...query,
      MaterialAcceptanceID: 'm',
      content: '',
      pics,
      imgTree: [],
      submitType,
    })
    const { form } = scope.run(useMaterialStepForm)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    expect([form.values.pics.length, form.values.imgTree.length]).toEqual([1, 1])
  },
)

it('when a draft of the other verdict is replaced, its photos with types move to the album', async () => {
  const kept = vi.spyOn(album, 'movePhotosToAlbum').mockResolvedValue()
  const steel = { source: '_doc/steel.jpg' } as GridPhoto
  const imgTree = [{ ...type, imgs: [steel] }] as never
  const draft = { ...query, MaterialAcceptanceID: 'm', content: '', pics: [], imgTree, submitType: '1' }
  vi.spyOn(supervisorCheckDrafts, 'open').mockResolvedValue(draft)
  const save = vi.spyOn(supervisorCheckDrafts, 'save').mockResolvedValue(undefined)
  const { form } = scope.run(useMaterialStepForm)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.content = '合格'
  // The automatic save doesn't move the photos to the album yet: the user can still discard his changes.
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  expect(kept).not.toHaveBeenCalled()
  await form.saveDraft()
  expect(kept).toHaveBeenCalledExactlyOnceWith([steel])
})

it.each([
  ['stays off, even if the batch requires one', { IsInspection: false }, 'true', false],
  ['stays on when the draft is opened from the list of drafts', { IsInspection: true }, undefined, true],
  ['is that of the batch if the draft is of an earlier version', {}, 'true', true],
])('the laboratory test in a draft %s', async (_, switched, IsInspection, expected) => {
  const draft = { ...query, ...switched, MaterialAcceptanceID: 'm', content: '', pics: [], imgTree: [] }
  vi.spyOn(supervisorCheckDrafts, 'open').mockResolvedValue(draft)
  Object.assign(query, { IsInspection })
  const { form } = scope.run(useMaterialStepForm)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect(form.values.switchValue).toBe(expected)
  Object.assign(query, { IsInspection: undefined })
})

it('a verdict without a switch keeps the laboratory test of the draft that it replaces', async () => {
  const draft = { ...query, IsInspection: true, MaterialAcceptanceID: 'm', content: '', pics: [], imgTree: [] }
  vi.spyOn(supervisorCheckDrafts, 'open').mockResolvedValue(draft)
  const save = vi.spyOn(supervisorCheckDrafts, 'save').mockResolvedValue(undefined)
  query.submitType = '1'
  const { form } = scope.run(useMaterialStepForm)!
  query.submitType = '0'
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.content = '破损'
  await form.saveDraft()
  expect(save).toHaveBeenLastCalledWith(expect.objectContaining({ submitType: '1', IsInspection: true }))
})

it.each([
  ['a rejection', { submitType: '1' }],
  ['an acceptance while a test runs', { hideSwitch: 'true' }],
])('the draft of %s, without a switch, keeps that the batch requires a laboratory test', async (_, hidden) => {
  const save = vi.spyOn(supervisorCheckDrafts, 'save').mockResolvedValue(undefined)
  const open = vi.spyOn(supervisorCheckDrafts, 'open').mockRejectedValue(new Error('no draft'))
  const start = async (fields: object) => {
    Object.assign(query, fields)
    const { form } = scope.run(useMaterialStepForm)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    return form
  }
  const form = await start({ ...hidden, IsInspection: 'true' })
  form.values.content = '已核对'
  await form.saveDraft()
  open.mockResolvedValue(save.mock.lastCall![0])
  const { values } = await start({ submitType: '0', hideSwitch: undefined, IsInspection: undefined })
  expect(values).toMatchObject({ content: '已核对', switchValue: true })
})

it('a draft that was sent without a response is sent again with the same saveLocalTime', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const draft = {
    ...query,
    MaterialAcceptanceID: 'm',
    content: '合格',
    pics: [],
    imgTree: [{ ...type, imgs: [{ source: '_doc/steel.jpg' }] }],
  } as never
  vi.spyOn(supervisorCheckDrafts, 'open').mockResolvedValue(draft)
  vi.spyOn(supervisorCheckDrafts, 'save').mockResolvedValue(undefined)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([])
  const keys: unknown[] = []
  http.defaults.adapter = (config) => {
    if (config.url!.endsWith('Getpr_MaterialAcceptanceModel')) return answer({ MaterialAcceptanceModel: {} }, config)
    keys.push((JSON.parse(config.data as string) as { saveLocalTime: unknown }).saveLocalTime)
    return Promise.reject(new Error('cut'))
  }
  for (let opening = 0; opening < 2; opening++) {
    const { form } = scope.run(useMaterialStepForm)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    form.values.content += '。'
    await form.submit()
  }
  expect(keys).toEqual([expect.any(String), keys[0]])
})

it('a draft opened from the list of drafts is not sent if another user has taken a step since it was written', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const rows: never[] = []
  vi.spyOn(supervisorCheckDrafts, 'open').mockImplementation(() => Promise.resolve(rows.at(-1) as never))
  vi.spyOn(supervisorCheckDrafts, 'save').mockImplementation((row) => Promise.resolve(void rows.push(row as never)))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const TrackingModel = {
    MaterialAcceptanceType: 2,
    CreaterID: 'x',
    CreaterName: '高建军',
    CreateTime: '2026-03-02 08:00:00',
  }
  const asked: string[] = []
  http.defaults.adapter = (config) => {
    asked.push(config.url!)
    return answer({ TrackList: [{ TrackingModel, ImageList: [] }] }, config)
  }
  const open = async (seen: string) => {
    query.seen = seen
    const opened = scope.run(useMaterialStepForm)!
    await vi.waitFor(() => expect(opened.form.ready).toBe(true))
    return opened
  }
  const { form } = await open('first')
  form.values.imgTree[0]!.imgs.push({ source: '_doc/steel.jpg' })
  await form.saveDraft()
  leave()
  const again = await open('')
  await again.form.submit()
  expect([asked.length, again.news.value]).toMatchObject([1, { author: '高建军' }])
})
