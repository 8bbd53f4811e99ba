import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { AppUploadFileCreate, AppUploadFileTaskUpdateStatus } from '@/services/album'
import { usePhotoUploadTask } from './uploadTask'

vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))
vi.mock('@/services/album', () => ({ AppUploadFileCreate: vi.fn(), AppUploadFileTaskUpdateStatus: vi.fn() }))

const status = vi.mocked(AppUploadFileTaskUpdateStatus)
const record = vi.mocked(AppUploadFileCreate)
const TAKEN_AT = new Date(2026, 4, 6, 7, 8).getTime()
const photos = [1, 2, 3].map((number) => ({ CreateTime: TAKEN_AT + number, source: `${number}.jpg` }))
const ask = vi.spyOn(NativeUI, 'showDialog')

let scope: EffectScope
let closed: number

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  memoryPhone.reset()
  status.mockResolvedValue({ Status: 2 })
  ask.mockResolvedValue(0)
  vi.spyOn(NativeUtil, 'uploadImgs').mockImplementation(([photo]) =>
    photo!.source === '2.jpg'
      ? Promise.reject(new Error('broken'))
      : Promise.resolve([{ Address: `sent/${photo!.source}`, FileType: '.jpg', FileName: '' }]),
  )
  closed = 0
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, () => {
    closed++
  })
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const open = () => scope.run(() => usePhotoUploadTask('task'))!
const later = (time: number) => vi.advanceTimersByTimeAsync(time)

it('a photo that can not be sent is reported as failed, and the others are sent', async () => {
  const { send } = open()
  record.mockRejectedValueOnce(new Error('timeout'))
  void send(photos)
  await later(10_000)
  const files = record.mock.calls
    .map(([fields]) => fields!.PostContent)
    .map(({ ObjIndex, Status, FileUrl }) => [ObjIndex, Status, FileUrl])
  expect(files).toEqual([
    [0, 1, 'sent/1.jpg'],
    [0, 1, 'sent/1.jpg'],
    [1, 2, ''],
    [2, 1, 'sent/3.jpg'],
  ])
  expect([memoryPhone.toasts, ask.mock.lastCall]).toEqual([
    ['上传完成'],
    ['提示', '已上传2张。没有上传：第2张（05-06 07:08拍摄）', ['确定']],
  ])
  expect(closed).toBe(1)
  status.mockClear()
  await later(10_000)
  expect(status).not.toHaveBeenCalled()
})

it('lost heartbeats end the task only after a minute without a response', async () => {
  status.mockRejectedValueOnce(new Error('timeout'))
  open()
  await later(30_000)
  expect(closed).toBe(0)
  status.mockRejectedValue(new Error('timeout'))
  await later(66_000)
  expect([memoryPhone.toasts, closed]).toEqual([['任务异常'], 1])
})

it.each([
  ['that was ended elsewhere', () => status.mockResolvedValue({ Status: 4 }), '任务终止'],
  ['that the server no longer knows', () => status.mockResolvedValue(null), '任务异常'],
  ['that the server refuses', () => status.mockRejectedValue({ data: { State: 2, Msg: '任务不存在' } }), '任务异常'],
])('a task %s closes the page in the middle of sending', async (_, happen, text) => {
  const { send } = open()
  vi.mocked(NativeUtil.uploadImgs).mockReturnValue(new Promise(() => {}))
  void send(photos)
  await later(0)
  happen()
  await later(3000)
  expect([memoryPhone.toasts, closed, record.mock.calls.length]).toEqual([[text, '已上传0张照片'], 1, 0])
  expect(status).toHaveBeenLastCalledWith({ PostContent: { AUFTID: 'task', Status: 4 } })
})

it('closing the page ends the task on the server', () => {
  open()
  memoryPhone.current.close()
  expect(status).toHaveBeenLastCalledWith({ PostContent: { AUFTID: 'task', Status: 4 } })
})
