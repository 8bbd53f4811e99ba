/*
 * Runs uploads from the source file to the registration, with the server, the ids and the object
 * storage replaced by functions in memory. Tests queue answers in `statuses` and `registrations`;
 * each transfer or registration takes the next one, and an empty queue means success. `sentFiles`
 * and the calls of `post` then show what was sent and in which order. `beforeEach` restores all of
 * this, including the transfer function that the test of large files replaces.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type FormField, type SendTask, shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { readOssGrant } from './grant'
import { OSSMergePictures, OSSUpload, OSSUploadFile } from './uploads'

const post = vi.hoisted(() => vi.fn<(key: string, fields: { PostContent: unknown }) => Promise<unknown>>())
const ids = vi.hoisted(() => ({ given: 0 }))

// Without this, `persist` would really wait 1000 and 4000 ms between its attempts.
vi.mock('@/utils/pause', () => ({ pause: () => Promise.resolve() }))
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post,
  http: {
    // The numbers run on across requests, so an id shows which request it came from.
    get: (_address: string, { params }: { params: { count: number } }) =>
      Promise.resolve({ data: { PostContent: Array.from({ length: params.count }, () => `id${++ids.given}`) } }),
  },
}))

type StorageResponse = Partial<Awaited<ReturnType<typeof shell.transfers.send>>>

const credentials = {
  OssUrl: 'https://files.test/',
  AccessKeyId: 'key',
  AccessKeySecret: 'secret',
  SecurityToken: 'token',
  Expiration: '2030-01-01T00:00:00Z',
  Bucket: 'site',
}
const refusal = { data: { State: 2, Msg: '容量不足' } }

let sentFiles: string[]
let statuses: number[]
/** The errors of the next registrations; null and a missing entry stand for success. */
let registrations: (object | null)[]

const calls = (key: string) => post.mock.calls.filter(([called]) => called === key)
/**
 * The records of the last registration only, as a repeated upload registers again.
 */
const registered = () => calls('setOSSToLogicServer').at(-1)?.[1].PostContent

beforeEach(() => {
  // Replaces only the date, while timers keep running. The addresses contain this day as 20240105.
  vi.setSystemTime(new Date(2024, 0, 5, 12))
  memoryPhone.reset()
  ids.given = 0
  sentFiles = []
  statuses = []
  registrations = []
  post.mockReset().mockImplementation((key) => {
    // Credentials are granted without taking an entry from `registrations`; every other key counts
    // as a registration.
    if (key === 'getAliOSSAuth') return Promise.resolve({ PostContent: credentials })
    const failure = registrations.shift()
    return failure ? Promise.reject(failure as Error) : Promise.resolve({})
  })
  shell.files.read = (path) => Promise.resolve(path.includes('gone') ? null : new Blob([path]))
  shell.transfers.send = ({ body }: SendTask, listener) => {
    const fields = Object.fromEntries((body as FormField[]).map(({ name, value }) => [name, value]))
    sentFiles.push(String(fields.key).split('/').at(-1)!)
    listener?.(50, 100)
    return Promise.resolve({ status: statuses.shift() ?? 200, text: '', header: () => null })
  }
})

afterEach(() => {
  vi.useRealTimers()
})

describe('a stored file', () => {
  // The second column is the argument `extension`. It changes the type and the address, but
  // `scan.bin` keeps its name.
  it.each([
    ['IMG_1.JPG', null, '.JPG'],
    ['scan.bin', 'pdf', '.pdf'],
    ['a.p/d"f', null, '.bin'],
    ['a.p d"f', null, '.pdf'],
    ['合同', null, '.bin'],
    ['3#楼改不改?.docx', null, '.docx'],
  ])('%j with the extension %j is kept as %s', async (name, extension, FileType) => {
    const file = new File(['x'], name)
    const Address = `UploadFiles/${FileType}/20240105/id1${FileType}`
    const { PostContent } = await OSSUploadFile([file], extension)
    expect(PostContent).toEqual([{ FileType, FileName: file.name, Address }])
    expect(registered()).toEqual([{ FileID: 'id1', FileName: file.name, FileType, FileActAdd: Address }])
  })

  it('reports the progress of its upload', async () => {
    const progress = vi.fn()
    await OSSUpload(['_doc/a.jpg', '_doc/b.jpg'], progress)
    // `OSSUpload` reports the index of the current file and its bytes. `OSSUploadFile` counts in
    // files instead: 0 finished files plus 50 / 100 gives 0.5 of 1.
    expect(progress.mock.lastCall).toEqual([{ now: 1, count: 2, uploaded: 50, total: 100 }])
    await OSSUploadFile([new File(['x'], 'a.pdf')], null, progress)
    expect(progress.mock.lastCall).toEqual([{ now: 0, count: 1, uploaded: 0.5, total: 1 }])
  })

  // After a failure that a broken connection may have caused, a second file is tried in parts, too.
  it.each<[string, number, StorageResponse, StorageResponse?]>([
    ['has a wrong clock', 1, { status: 403, text: '<Error><Code>RequestTimeTooSkewed</Code></Error>' }],
    ["can't read the tags of its parts", 1, {}, {}],
    ['has its parts refused', 1, {}, { status: 405 }],
    ['gets no response to its first part', 2, {}, { status: 0 }],
  ])('is uploaded whole, though it is large, when the phone %s', async (reason, tries, begun, part) => {
    // `withoutParts` and `doubted` belong to the module and outlast a test. A separate access key
    // for each case keeps one case from deciding the next.
    credentials.AccessKeyId = reason
    const formOnly = shell.transfers.send
    const asked: string[] = []
    shell.transfers.send = (task, listener) => {
      // Only a form upload has an array as its body; requests for an upload in parts have a blob,
      // a string or none.
      if (Array.isArray(task.body)) return formOnly(task, listener)
      asked.push(task.method!)
      return Promise.resolve({
        status: 200,
        text: '<UploadId>1</UploadId>',
        // Without an `ETag` even a part with status 200 counts as refused.
        header: () => null,
        ...(task.method === 'PUT' ? part : begun),
      })
    }
    // More than the 2,097,152 bytes of one part, so an upload in parts is tried first.
    const large = new File([new Uint8Array(3_000_000)], 'a.mp4')
    await OSSUploadFile([large, large, large])
    expect(sentFiles).toEqual(['id1.mp4', 'id2.mp4', 'id3.mp4'])
    const count = (wanted: string) => asked.filter((method) => method === wanted).length
    // No attempt gets as far as completing, so each POST is the start of one. After a refusal the
    // second file is already sent whole. With status 0 and no bytes reported the outcome is
    // unclear: the first file sets `doubted`, the second sets `withoutParts`, and only the third
    // skips the parts.
    expect(count('POST')).toBe(tries)
    // The upload doesn't wait for these requests. Sent later, they would reach the next test.
    await vi.waitFor(() => expect(count('DELETE')).toBe(begun.status ? 0 : tries))
  })

  it('and its watermark become one picture at the address `mergePath`', async () => {
    const { PostContent, mergePath } = await OSSMergePictures(['_doc/a.jpg', { url: '/_doc/fore_a.png' }])
    // The overlay is the second file, hence `id2`; the address contains its path in Base64.
    const name = btoa('UploadFiles/.png/20240105/id2.png')
    expect(mergePath).toBe(`${PostContent[0]?.Address}?x-oss-process=image/watermark,image_${name},t_100,g_nw,x_0,y_0`)
  })
})

describe('a failure', () => {
  const files = ['_doc/a.jpg', '_doc/b.jpg', '_doc/c.jpg']

  it('of one file repeats the upload from that file on, with new ids and credentials', async () => {
    // The first attempt gets id1 to id3, stores id1 and fails at id2. Its record of id1 stays, so
    // the second attempt requests two ids, id4 and id5, and id3 is never used.
    statuses = [200, 403]
    await OSSUpload(files)
    expect(sentFiles).toEqual(['id1.jpg', 'id2.jpg', 'id4.jpg', 'id5.jpg'])
    expect(registered()).toMatchObject([{ FileID: 'id1' }, { FileID: 'id4' }, { FileID: 'id5' }])
    expect(calls('getAliOSSAuth')).toHaveLength(2)
  })

  it('of the registration repeats the upload of all files', async () => {
    // All three records exist when the registration fails, so they are dropped and three more
    // uploads follow.
    registrations = [refusal]
    await OSSUpload(files)
    expect(sentFiles).toHaveLength(6)
    expect(registered()).toMatchObject([{ FileID: 'id4' }, { FileID: 'id5' }, { FileID: 'id6' }])
  })

  // Each case must fail in both attempts, hence two entries in a queue. `refusal` has no
  // `message`, so `msg` is the whole object instead of a text.
  it.each([
    ['a broken connection', 'a.jpg', [0, 0], [], { msg: 'OSS upload failure', status: 500, State: 255 }],
    ['a file that is gone', 'gone.jpg', [], [], { msg: 'create upload failure. please check your upload config' }],
    ['a refusal', 'a.jpg', [], [refusal, refusal], { msg: refusal, status: 500, State: 255 }],
  ])('that occurs twice reaches the caller: %s', async (_case, file, given, answers, failure) => {
    statuses = given
    registrations = answers
    await expect(OSSUpload([`_doc/${file}`])).rejects.toMatchObject(failure)
    // The address of the storage stays known, so that pictures can be shown.
    expect(readOssGrant()?.response?.OssUrl).toBe(credentials.OssUrl)
  })
})

// The limit itself is excluded: credentials are used again at 1,199,999 ms, but not at 1,200,000.
it.each([
  [1_199_999, 1],
  [1_200_000, 2],
])('credentials received %i ms before the second upload: requested %i times in all', async (age, times) => {
  await OSSUpload(['_doc/a.jpg'])
  vi.setSystemTime(Date.now() + age)
  await OSSUpload(['_doc/a.jpg'])
  expect(calls('getAliOSSAuth')).toHaveLength(times)
})
