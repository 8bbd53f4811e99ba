import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { http, post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { NativeUtil } from '@/native'
import { readUnsavedPhotos, noteUnsavedPhoto } from '@/native/photos/held'

const photos = ['1', '2', '3'].map((name) => ({ source: `_doc/${name}.jpg` }))
let contents: Record<string, string>
let sentPhotos: string[]
/** The connection breaks while this photo is sent. */
let broken: string | null
let State: number

beforeEach(() => {
  memoryPhone.reset()
  Expansion.AliOSS.open = false
  contents = {}
  sentPhotos = []
  broken = null
  State = 1
  shell.files.read = (path) => Promise.resolve(new Blob([contents[path] ?? 'photo']))
  shell.transfers.send = ({ body }) => {
    const name = (body as { fileName: string }[])[0]!.fileName
    sentPhotos.push(name)
    const PostContent = [{ Address: `${sentPhotos.length}-${name}`, FileName: name, FileType: '.jpg' }]
    return Promise.resolve({
      status: name === broken ? 0 : 200,
      text: JSON.stringify({ State: 1, PostContent }),
      header: () => null,
    })
  }
  http.defaults.adapter = (config) =>
    Promise.resolve({ data: JSON.stringify({ State }), status: 200, statusText: '', headers: {}, config })
})

const send = async () => {
  sentPhotos = []
  const files = await NativeUtil.uploadImgs(photos).catch(() => [])
  return files.map(({ Address }) => Address)
}

it('uploads only the photos that are missing, until the record has arrived', async () => {
  for (const { source } of photos) noteUnsavedPhoto({ source, taken: { time: 1, name: '' } })
  broken = '3.jpg'
  await send()
  broken = null
  const addresses = await send()
  expect(sentPhotos).toEqual(['3.jpg'])
  expect(addresses).toEqual(['1-1.jpg', '2-2.jpg', '1-3.jpg'])

  State = 2
  await post('CreateBatchProblem', { PostContent: addresses }).catch(() => undefined)
  expect(await send()).toEqual(addresses)
  expect(readUnsavedPhotos()).toHaveLength(3)
  State = 1
  await post('CreateBatchProblem', { PostContent: addresses })
  expect(readUnsavedPhotos()).toEqual([])
  await send()
  expect(sentPhotos).toEqual(['1.jpg', '2.jpg', '3.jpg'])
})

it('uploads a photo again that was edited after its upload', async () => {
  await send()
  contents['_doc/2.jpg'] = 'drawn'
  await send()
  expect(sentPhotos).toEqual(['2.jpg'])
})

it('uploads a photo again when its record has not arrived for a week', async () => {
  await send()
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 7 * 24 * 3600 * 1000)
  await send()
  now.mockRestore()
  expect(sentPhotos).toEqual(['1.jpg', '2.jpg', '3.jpg'])
})
