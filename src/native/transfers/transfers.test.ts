import { beforeEach, describe, expect, it, vi } from 'vitest'
import { type FormField, type SendTask, shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { ApplicationEx } from '@/app/objectStorage'
import { Expansion } from '@/config/expansion'
import { NativeUtil } from '@/native'
import { failureReasonText, NETWORK_BROKEN_TEXT } from '@/sync/reason'
import { downloadedFilePath, transferPercent, uploadAddress } from '.'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const store = (key: string, value: unknown) => memoryPhone.storage.set(key, JSON.stringify(value))
const file = { FileType: '.jpg', FileName: 'a.jpg', Address: 'UploadFiles/a.jpg' }

let tasks: SendTask[]
let answers: [status: number, body: unknown][]

beforeEach(() => {
  memoryPhone.reset()
  Expansion.AliOSS.open = false
  store('UserToken', 'old')
  tasks = []
  answers = [[200, { State: 1, PostContent: [file] }]]
  shell.files.read = (path) => Promise.resolve(new Blob([path]))
  shell.transfers.send = (task) => {
    tasks.push(task)
    const [status, body] = answers.shift()!
    return Promise.resolve({ status, text: JSON.stringify(body), header: () => null })
  }
})

describe('downloads', () => {
  it('go on after a failure, and no message holds a token', async () => {
    const download = vi.fn((address: string) => Promise.resolve(address.includes('b.pdf') ? 404 : 200))
    shell.transfers.download = download
    const addresses = ['图 1.jpg', 'b.pdf?token=secret', 'c%20.pdf'].map((name) => `https://files.test/${name}`)
    const { success, errors } = await NativeUtil.downloadFile(addresses)
    expect(success).toEqual(
      [0, 2].map((downloadIndex) => {
        const server = addresses[downloadIndex]!
        return { server, downloadIndex, file: downloadedFilePath(server) }
      }),
    )
    expect(errors).toEqual(["'https://files.test/b.pdf' download failure."])
    expect(download.mock.calls.map(([address]) => address)).toEqual([
      'https://files.test/%E5%9B%BE%201.jpg',
      addresses[1],
      addresses[2],
    ])
  })

  it('drop a web page that came instead of a document', async () => {
    const remove = vi.spyOn(shell.files, 'remove').mockResolvedValue(undefined)
    shell.transfers.download = () => Promise.resolve(200)
    shell.files.read = () => Promise.resolve(new Blob(['<!DOCTYPE html><title>Login</title>']))
    const { success, unreached } = await NativeUtil.downloadFile('https://files.test/a.zip')
    expect([success, unreached]).toEqual([[], 1])
    expect(remove).toHaveBeenCalledWith(downloadedFilePath('https://files.test/a.zip'))
    expect((await NativeUtil.downloadFile('https://files.test/a.html')).success).toHaveLength(1)
  })

  it.each([
    ['https://files.test/a.pdf', 'pdf'],
    ['https://files.test/a.pdf?name=b.exe/../c', 'pdf'],
    ['https://files.test/export', 'bin'],
  ])('%s becomes a file of type %s', (address, type) => {
    expect(downloadedFilePath(address)).toMatch(new RegExp(`^_downloads/FileSource/\\w+\\.${type}$`))
  })
})

describe('uploads to the server', () => {
  it('renew an expired login and go on', async () => {
    answers.unshift([200, { State: 4 }])
    post.mockImplementation(async () => {
      await new Promise((resolve) => setTimeout(resolve))
      store('UserToken', 'new')
    })
    expect((await NativeUtil.upload(uploadAddress('FileUpload'), '_doc/a.jpg')).PostContent).toEqual([file])
    const place = 'secureLevel=1&imgType=2&folderID=00000000-0000-0000-0000-000000000000'
    expect(tasks.map(({ address }) => address.split('?')[1])).toEqual([`token=old&${place}`, `token=new&${place}`])
  })

  it.each([
    ['a refusal', [200, { State: 2, Msg: '文件过大' }], '文件过大', '文件过大', ['文件过大', '文件过大']],
    ['a broken connection', [0, ''], "'https://server.test/MORV.Api.File/File/Upload' upload failure.", '上传失败', []],
  ] as const)(
    'fail with %s, also when it is not the last file',
    async (_case, answer, message, pageMessage, toasts) => {
      answers = [[...answer], [...answer], [200, { State: 1, PostContent: [file] }]]
      await expect(NativeUtil.upload(uploadAddress('FileUpload'), ['_doc/a.jpg'])).rejects.toThrow(message)
      const picked = [new File(['x'], 'a.jpg'), new File(['x'], 'b.jpg')]
      await expect(NativeUtil.uploadFile(uploadAddress('FileUpload'), picked)).rejects.toThrow(pageMessage)
      expect([tasks.length, memoryPhone.toasts]).toEqual([3, toasts])
    },
  )

  it('count as unanswered when a web page comes instead of the response', async () => {
    shell.transfers.send = () => Promise.resolve({ status: 200, text: '<html>', header: () => null })
    const failure = await NativeUtil.upload(uploadAddress('FileUpload'), '_doc/a.jpg').catch((error: unknown) => error)
    expect(failureReasonText(failure)).toBe(NETWORK_BROKEN_TEXT)
  })

  it.each([null, [], [{ FileType: '.jpg', FileName: 'a.jpg' }]])(
    'fail when the response %o holds no address of the photo',
    async (PostContent) => {
      answers = [[200, { State: 1, PostContent }]]
      await expect(NativeUtil.uploadImgs([{ source: '_doc/a.jpg' }])).rejects.toThrow('names no file')
    },
  )

  it('send a photo with its watermark, to be merged', async () => {
    answers.push([...answers[0]!])
    const stamped = { source: '_doc/a.jpg', foreground: '_doc/fore_a.png' }
    const plain = { source: '_doc/b.jpg', target: '_doc/c.jpg' }
    expect(await NativeUtil.uploadImgs([stamped, plain])).toEqual([file, file])
    const fieldOf = async ({ name, value, fileName }: FormField) => [
      name.replace(/^\w+_/, ''),
      fileName,
      await (value as Blob).text(),
    ]
    const forms = tasks.map(async ({ address, body }) => [
      /File\/(\w+)\?/.exec(address)?.[1],
      ...(await Promise.all((body as FormField[]).map(fieldOf))),
    ])
    expect(await Promise.all(forms)).toEqual([
      ['UploadAndMergeImg', ['0', 'a.jpg', '_doc/a.jpg'], ['1', 'fore_a.png', '_doc/fore_a.png']],
      ['Upload', ['0', 'c.jpg', '_doc/c.jpg']],
    ])
  })
})

it('reports a photo and its watermark as one file on the way to the object storage', async () => {
  Expansion.AliOSS.open = true
  vi.spyOn(ApplicationEx, 'OSSMergePictures').mockImplementation((_files, progress) => {
    progress?.({ now: 1, count: 2, uploaded: 5, total: 10 })
    return Promise.resolve({ State: 1, Msg: '', PostContent: [file, file], mergePath: 'merged' })
  })
  const percents: number[] = []
  const photos = ['a', 'b'].map((name) => ({ source: `_doc/${name}.jpg`, foreground: `_doc/fore_${name}.png` }))
  await NativeUtil.uploadImgs(photos, (progress) => percents.push(transferPercent(progress)))
  expect(percents).toEqual([38, 88])
})

it.each([
  [{ now: 0, count: 1, uploaded: 1, total: 3 }, 34],
  [{ now: 1, count: 3, downloaded: 0, total: 0 }, 34],
  [{ now: 2, count: 3, downloaded: 7, total: 7 }, 100],
])('%o is %i per cent', (progress, percent) => {
  expect(transferPercent(progress)).toBe(percent)
})
