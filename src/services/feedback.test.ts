import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { type Feedback, type FeedbackType, sendFeedback } from './feedback'

const post = vi.hoisted(() => vi.fn<(key: string, fields: { PostContent: Feedback }) => Promise<unknown>>())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const file = (Address: string) => ({ Address, FileName: 'a.jpg', FileType: '.jpg' })
const files = new Map<string, Blob>()
const upload = vi.spyOn(NativeUtil, 'upload')

beforeEach(async () => {
  memoryPhone.reset()
  files.clear()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  shell.files.write = async (path, content) => void files.set(path, content)
  post.mockReset().mockResolvedValue({})
  upload
    .mockReset()
    .mockImplementation((_address, path) =>
      Promise.resolve({ State: 1, Msg: '', PostContent: [file(`sent/${path as string}`)] }),
    )
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([file('a.jpg')])
})

const logErrors = (count: number) =>
  DBUtils.sql.create(
    't_debug_log',
    ['errmsg', 'trigger', 'errline', 'errcolumn', 'error', 'bugtime'],
    Array.from({ length: count }, (_, index) => ({ errmsg: `error ${index}` })),
  )
const errorsLeft = async () => (await DBUtils.sql.select('t_debug_log')).length
const send = (type: FeedbackType, withWork = false) =>
  sendFeedback({ saveLocalTime: 'k', type, content: '闪退', photos: [{ source: '_doc/a.jpg' }], withWork })
const contentOf = async (path: string) => JSON.parse(await files.get(path)!.text()) as unknown
const sentJson = () => post.mock.calls[0]![1].PostContent.FeedbackModel.FeedbackJson

it('sends the newest errors of a long log, and deletes them only once the server has the report', async () => {
  await logErrors(501)
  post.mockRejectedValueOnce(new Error('offline'))
  await expect(send(1)).rejects.toThrow('offline')
  expect(await errorsLeft()).toBe(501)

  post.mockImplementationOnce(() => DBUtils.sql.insert('t_debug_log', { errmsg: 'later' }))
  await send(1)
  const { log } = (await contentOf('_doc/debug.log')) as { log: { errmsg: string }[] }
  expect([log.length, log[0]?.errmsg, log.at(-1)?.errmsg]).toEqual([499, 'error 2', 'error 500'])
  expect(await DBUtils.sql.select('t_debug_log')).toMatchObject([{ errmsg: 'later' }])
})

it('keeps a log of 500 errors after sending it', async () => {
  await logErrors(500)
  await send(1)
  expect(await errorsLeft()).toBe(500)
})

it('adds unsent work to a bug report only if the user allows it, and no files to a suggestion', async () => {
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', [{ saveLocalTime: 1 }])
  await send(1, true)
  expect(JSON.parse(sentJson())).toEqual({
    logAddress: 'sent/_doc/debug.log',
    attachmentsAddress: 'sent/_doc/offLine.log',
  })
  const work = (await contentOf('_doc/offLine.log')) as object[]
  expect(work).toHaveLength(14)
  expect(work).toContainEqual({ table: 't_local_check', data: [{ saveLocalTime: 1 }] })

  post.mockClear()
  await send(1)
  expect(JSON.parse(sentJson())).toEqual({ logAddress: 'sent/_doc/debug.log' })

  post.mockClear()
  await send(2, true)
  expect(sentJson()).toBe('')
})

it('throws the message of the failed upload, and sends no feedback', async () => {
  upload.mockRejectedValue(new Error('timeout'))
  await expect(send(1)).rejects.toThrow('上传日志文件失败')
  expect(post).not.toHaveBeenCalled()
})
