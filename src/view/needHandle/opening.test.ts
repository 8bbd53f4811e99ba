import { AxiosError, type AxiosResponse } from 'axios'
import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { TASK_STATUS, type UserTask } from '@/services/userTasks'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { openPageOfTask } from './opening'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const task = (ModuleCode: number, APPAddress: string | null = null): UserTask => ({
  UserTaskID: 'task',
  ModuleCode,
  ModuleName: '',
  TaskTitle: '',
  CreateTime: '',
  CheckStatus: 1,
  BusinessTableID: 'record',
  APPAddress,
})
const openedPages = () =>
  memoryPhone.views
    .flatMap(({ calls }) => calls)
    .filter(([name]) => name === '__setNewRouterURL__')
    .map(([, route]) => route)

beforeEach(() => {
  memoryPhone.reset()
  post.mockReset().mockResolvedValue({ PostContent: null })
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

const answer = 'call=_n_r_l_k_&parent=needHandle'
const collection = JSON.stringify({ ID: 'collection', FillEimension: 2, InfoGetTemplateID: 'template' })

it.each([
  [task(15, '西门'), TASK_STATUS.OPEN, `customerProblemsDetail?HomeCheckProblemID=record&onLine=true&${answer}`],
  [
    task(19, collection),
    TASK_STATUS.DONE,
    `InfoGetTaskDetail?InfoGetTaskID=collection&FillEimension=2&InfoGetTemplateID=template&${answer}`,
  ],
  [
    task(19, JSON.stringify({ ID: null, FillEimension: 2, InfoGetTemplateID: 'template' })),
    TASK_STATUS.OPEN,
    `IcOnlineFill?InfoGetTaskID=record&FillEimension=2&InfoGetTemplateID=template&${answer}`,
  ],
])('a task opens the page of its record, and is marked as read', async (given, status, page) => {
  expect(await openPageOfTask(given, status)).toBe(true)
  expect(openedPages()).toEqual([page])
  expect(post).toHaveBeenCalledWith('UserTaskUpdateCheckStatus', { PostContent: { ID: 'task', int1: 2 } })
})

it('a double tap opens the page of a task once, and a later tap opens it again', async () => {
  const tap = () => openPageOfTask(task(21), TASK_STATUS.OPEN)
  await Promise.all([tap(), tap()])
  expect(openedPages()).toHaveLength(1)
  memoryPhone.views.find(({ calls }) => calls.length)!.show()
  await tap()
  expect(openedPages()).toHaveLength(2)
})

it.each([task(12), task(99), task(19, '{')])(
  'a task whose page is unknown stays unread and shows an error',
  async (given) => {
    expect(await openPageOfTask(given, TASK_STATUS.OPEN)).toBe(false)
    expect(memoryPhone.toasts).toEqual(['数据解析失败，请联系管理员'])
    expect(post).not.toHaveBeenCalled()
  },
)

const ON_SITE = 4
const isSiteOpen = () => memoryPhone.views.some(({ id }) => id === 'webView')

it('a server error while a page of the web site opens is shown', async () => {
  post.mockRejectedValue(new AxiosError('', '', undefined, null, { status: 500 } as AxiosResponse))
  await openPageOfTask(task(ON_SITE), TASK_STATUS.OPEN)
  expect([isSiteOpen(), memoryPhone.toasts]).toEqual([false, ['操作没有完成，请重试']])
})

it.each([true, false])('a slow page of the web site opens only if the user keeps waiting for it: %s', async (waits) => {
  vi.useFakeTimers()
  post.mockImplementation(
    () =>
      new Promise((resolve) => {
        setTimeout(resolve, 20_000, { PostContent: null })
      }),
  )
  const opened = openPageOfTask(task(ON_SITE), TASK_STATUS.OPEN)
  await vi.advanceTimersByTimeAsync(5000)
  if (!waits) memoryPhone.views.find((view) => view.layer)!.close()
  await vi.advanceTimersByTimeAsync(20_000)
  vi.useRealTimers()
  await opened
  expect(isSiteOpen()).toBe(waits)
})
