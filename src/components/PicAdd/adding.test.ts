import { shell, type StoredPicture } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { pause } from '@/utils/pause'
import { drawMissingPhotoStamps, type PhotoAddingOptions, usePhotoAdding } from './adding'
import type { PhotoEditRequest } from './editor'

const TAKEN_AT = new Date(2026, 4, 6, 7, 8, 9).getTime()
const taken = { time: TAKEN_AT, name: '周敏' }

let photos: GridPhoto[]
/** The phone can't write files whose paths match. */
let refused: RegExp

beforeEach(() => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ UserName: '周敏' }))
  photos = reactive([])
  refused = /^$/
  Object.assign(shell.media, {
    takePicture: () => Promise.resolve({ file: new Blob(['x']), time: TAKEN_AT }),
    composePictures: vi.fn<typeof shell.media.composePictures>((_layers, versions) =>
      versions.some(({ path }) => refused.test(path))
        ? Promise.reject(new Error('手机存储空间不足'))
        : Promise.resolve(versions.map(({ path }): StoredPicture => ({ path, width: 1280, height: 960, size: 9 }))),
    ),
  })
})

const grid = (treatment: ReturnType<PhotoAddingOptions['cameraPhotoTreatment']>) =>
  usePhotoAdding({
    photos: () => photos,
    remainingRoom: () => 9 - photos.length,
    originFields: () => ({ camera: true }),
    cameraPhotoTreatment: () => treatment,
    changed: () => undefined,
  })

/** Waits until the editor is open, and closes it: with a drawing if `files` are given, otherwise without. */
async function leaveEditor(...files: string[]) {
  const view = await vi.waitUntil(() => memoryPhone.views.find(({ address }) => address.includes('#/cameraDoodle?')))
  const query = Object.fromEntries(new URL(view.address.split('#')[1]!, 'https://phone.test').searchParams)
  const request = JSON.parse(NativeUtil.session<string>(query.key!)!) as PhotoEditRequest
  if (files.length) {
    NativeUtil.session(request.key, JSON.stringify(files.map((target) => ({ target }))))
    EventUtil.trigger(query.callEvent!)
  }
  view.close()
  return { query, request }
}

it('a photo stays in the list if its stamp can not be drawn, and later gets a stamp with the time when it was taken', async () => {
  refused = /fore_/
  await grid('stamp').takePhoto()
  expect(photos).toMatchObject([{ foreground: '', taken }])
  expect(memoryPhone.toasts).toEqual(['生成图片异常', '照片已保存，水印稍后生成：手机存储空间不足'])
  refused = /^$/
  await drawMissingPhotoStamps(photos)
  expect(photos[0]!.foreground).toMatch(/fore_/)
  const [, [overlay]] = vi.mocked(shell.media.composePictures).mock.lastCall!
  expect(overlay).toMatchObject({ stampOnly: true, stamp: { lines: ['2026-05-06 07:08:09', '周敏'] } })
})

it('the waiting layer blocks the form until the chosen pictures are in the list', async () => {
  shell.media.choosePictures = () => Promise.resolve([new File(['x'], '1.jpg')])
  let arrive = () => {}
  const { composePictures } = shell.media
  shell.media.composePictures = (...order) =>
    new Promise((resolve) => {
      arrive = () => resolve(composePictures(...order))
    })
  const choosing = grid('none').choosePhotos()
  const layer = memoryPhone.views.at(-1)!
  await vi.waitFor(() => expect(layer.calls.at(-1)).toEqual(['hold', true]))
  arrive()
  await choosing
  expect([photos.length, layer.calls.at(-1)]).toEqual([1, ['hold', false]])
})

it('a tile shows the photo itself if no thumbnail can be made', async () => {
  refused = /thumbnails/
  await grid('none').takePhoto()
  expect(photos[0]!.thumb).toBe(photos[0]!.source)
})

it('a new photo stays and gets its stamp if the user leaves the editor without a drawing', async () => {
  const { takePhoto } = grid('edit')
  const left = takePhoto()
  await leaveEditor()
  await left
  expect(photos).toMatchObject([{ taken, foreground: expect.stringMatching(/fore_/) }])
})

it('a drawing keeps the other fields of its photo', async () => {
  photos.push(
    { source: 'a.jpg' },
    { target: 'b.jpg', original: 'b.jpg', foreground: 'old.png', label: '东侧', CreateTime: 5 },
  )
  const editing = grid('edit').edit(photos[1]!)
  const { query, request } = await leaveEditor('b.jpg', 'drawn.png', 'drawn.jpg')
  await editing
  expect(photos).toEqual([
    { source: 'a.jpg' },
    { source: 'b.jpg', foreground: 'drawn.png', thumb: 'drawn.jpg', label: '东侧', CreateTime: 5 },
  ])
  expect(query).toMatchObject({ key: 'editImgSession', callEvent: '_change_img_call' })
  const asked = { key: 'selectData', src: ['b.jpg', 'old.png'], CreateTime: 5, savePath: '_doc/photos/' }
  // `taken` is null because the time of the photo is unknown: the photo gets no stamp.
  expect(request).toEqual({ ...asked, taken: null })
})

it('a photo that is tapped while another one is being downloaded gets its drawing, and no second editor opens', async () => {
  let arrive = () => {}
  vi.spyOn(NativeUtil, 'bindImageSoure').mockImplementationOnce(
    (shown: { source?: string }) =>
      new Promise((resolve) => {
        arrive = () => resolve((shown.source = '_doc/fetched.jpg'))
      }),
  )
  photos.push({ target: 'upload/a.jpg', isOnlineEdit: true }, { source: 'b.jpg' })
  const editing = photos.map((photo) => grid('edit').edit(photo))
  arrive()
  await pause(0)
  expect(memoryPhone.views.filter(({ address }) => address.includes('cameraDoodle'))).toHaveLength(1)
  await leaveEditor('b.jpg', 'drawn.png', 'drawn.jpg')
  await Promise.all(editing)
  expect(photos).toMatchObject([{ target: 'upload/a.jpg' }, { source: 'b.jpg', foreground: 'drawn.png' }])
})

it('a photo on the phone can be drawn on, a picture of the server can not', () => {
  const { canEdit } = grid('edit')
  expect([
    canEdit({ source: '_doc/a.jpg' }),
    canEdit({ target: 'upload/a.jpg', path: 'https://server.test/a.jpg' }),
  ]).toEqual([true, false])
})
