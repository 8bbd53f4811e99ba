import { afterEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { Button, Cell, Dialog } from 'vant'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import WorkerList from './WorkerList.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post }))

const app = createApp(WorkerList, { path: 'dailyCheckIndex' })
afterEach(() => app.unmount())

it('a check that the server takes without a word is no failure, and its worker shows as the server has him', async () => {
  let TodayFrequency = 0
  post.mockImplementation(async (key) => {
    if (key === 'AntiepidemicDetectionInformationCreate') {
      TodayFrequency++
      return Promise.resolve({ State: 1 })
    }
    const isList = key === 'AntiepidemicPersonnelRecordGetSimplePageList'
    const worker = { PRID: 'W', Name: '谢建国', IsRework: true, TodayFrequency }
    return Promise.resolve({ PostContent: isList ? { Items: [worker], CurrentPage: 1, TotalPages: 1, TotalItems: 1 } : [] })
  })
  for (const part of [Button, Cell, Dialog]) app.use(part)
  app.config.warnHandler = () => undefined
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const tap = async (text: string) => vi.waitFor(() =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === text)!.click())
  await tap('检测')
  await tap('正常37.3℃以下')
  await tap('确认')
  await vi.waitFor(() => expect(root.textContent).toContain('今日测次：1次'))
  expect(memoryPhone.toasts).toEqual(['提交成功'])
})
