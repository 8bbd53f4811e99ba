import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { Button, Cell, Dialog, Field, Tab, Tabs } from 'vant'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import WorkerList from './WorkerList.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const LIST = 'AntiepidemicPersonnelRecordGetSimplePageList'
const listOf = (worker: object) => ({ PostContent: { Items: [worker], CurrentPage: 1, TotalPages: 1, TotalItems: 1 } })

let app: App
let root: HTMLElement
beforeEach(() => {
  app = createApp(WorkerList, { path: 'dailyCheckIndex' })
  for (const part of [Button, Cell, Dialog, Field, Tab, Tabs]) app.use(part)
  app.config.warnHandler = () => undefined
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

it('a check that the server accepts without a result counts as sent, and the list is loaded again', async () => {
  let TodayFrequency = 0
  post.mockImplementation(async (key) => {
    if (key === 'AntiepidemicDetectionInformationCreate') {
      TodayFrequency++
      return Promise.resolve({ State: 1 })
    }
    const worker = { PRID: 'W', Name: '谢建国', IsRework: true, TodayFrequency }
    return Promise.resolve(key === LIST ? listOf(worker) : { PostContent: [] })
  })
  app.mount(root)
  const tap = async (text: string) =>
    vi.waitFor(() =>
      [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === text)!.click(),
    )
  await tap('检测')
  await tap('正常37.3℃以下')
  await tap('确认')
  await vi.waitFor(() => expect(root.textContent).toContain('今日测次：1次'))
  expect(memoryPhone.toasts).toEqual(['提交成功'])
})

it('a waiting layer covers the page while another tab loads, but not while the user types a search', async () => {
  vi.useFakeTimers()
  post.mockImplementation(
    (key) =>
      new Promise((answer) => {
        setTimeout(answer, 700, key === LIST ? listOf({ PRID: 'W', Name: '谢建国' }) : { PostContent: [] })
      }),
  )
  app.mount(root)
  await vi.advanceTimersByTimeAsync(2000)
  const cover = vi.spyOn(NativeUI, 'showWaiting')
  const box = root.querySelector('input')!
  for (const typed of ['谢', '谢建']) {
    box.value = typed
    box.dispatchEvent(new Event('input'))
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(2000)
  expect(cover).not.toHaveBeenCalled()
  root.querySelectorAll<HTMLElement>('[role=tab]')[1]!.click()
  await vi.advanceTimersByTimeAsync(2000)
  expect(cover).toHaveBeenCalledOnce()
})
