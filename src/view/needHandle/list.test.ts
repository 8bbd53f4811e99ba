import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { ProblemTodoService } from '@/services/checkProblems'
import Tasks from '../needHandle.vue'
import { REFRESH_LIST_KEY } from './opening'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const { NETWORK, ENUMS } = EventUtil
const asked = () => post.mock.calls.filter(([key]) => key === 'UserTaskGetMyPage').length
/** The page calls this without a network. */
vi.spyOn(ProblemTodoService, 'openProblemsOfUser').mockResolvedValue({ count: 0 } as never)
let app: App
let root: HTMLElement

beforeEach(() => {
  memoryPhone.reset()
  NETWORK.NOW = NETWORK.WIFI
  post.mockReset().mockResolvedValue({ PostContent: { Items: [], CurrentPage: 1, TotalPages: 1, TotalItems: 0 } })
  app = createApp(Tasks)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  root = document.createElement('div')
  app.mount(root)
})
afterEach(() => app.unmount())

it('a refresh that is requested offline reloads the list once there is a network', async () => {
  await vi.waitFor(() => expect(asked()).toBeGreaterThan(0))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const before = asked()
  NETWORK.NOW = NETWORK.OFFLINE
  EventUtil.trigger(ENUMS.NET_CHANGE)
  EventUtil.trigger(ENUMS.REFRESH_LIST)
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(asked()).toBe(before)
  NETWORK.NOW = NETWORK.WIFI
  EventUtil.trigger(ENUMS.NET_CHANGE)
  await vi.waitFor(() => expect(asked()).toBe(before + 1))
})

it('a problem that is settled offline no longer counts among those that can be handled offline', async () => {
  const text = () => root.querySelector('.offline')?.getAttribute('title')
  const wait = (count: number) => vi.mocked(ProblemTodoService.openProblemsOfUser).mockResolvedValue({ count } as never)
  wait(2)
  NETWORK.NOW = NETWORK.OFFLINE
  EventUtil.trigger(ENUMS.NET_CHANGE)
  await vi.waitFor(() => expect(text()).toContain(' 2 个'))
  wait(1)
  EventUtil.trigger(REFRESH_LIST_KEY)
  await vi.waitFor(() => expect(text()).toContain(' 1 个'))
})

it('a task that is created while the list loads appears with the message about it', async () => {
  const open: string[] = []
  post.mockImplementation(async (key: string) => {
    if (key === 'UserTaskGetMyCount') return { PostContent: open.length }
    const Items = open.map((TaskTitle) => ({ UserTaskID: TaskTitle, TaskTitle, ModuleCode: 9, CheckStatus: 2 }))
    await new Promise((resolve) => setTimeout(resolve, 20))
    if (!open.length) open.push('合同结算')
    return { PostContent: { Items, CurrentPage: 1, TotalPages: 1, TotalItems: Items.length } }
  })
  EventUtil.trigger(ENUMS.REFRESH_LIST)
  await vi.waitFor(() => expect(open).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(root.querySelector('.row-button')).toBeNull()
  EventUtil.trigger(ENUMS.MESSAGE_CHANGE)
  await vi.waitFor(() => expect(root.querySelector('.row-button')).not.toBeNull())
})

it('messages about new tasks do not reload the list while the user has scrolled down', async () => {
  await vi.waitFor(() => expect(asked()).toBeGreaterThan(0))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const before = asked()
  post.mockResolvedValue({ PostContent: 1 })
  const list = root.querySelector('.scroll-view')!
  list.scrollTop = 300
  EventUtil.trigger(ENUMS.MESSAGE_CHANGE)
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(asked()).toBe(before)
  list.scrollTop = 0
  EventUtil.trigger(ENUMS.MESSAGE_CHANGE)
  await vi.waitFor(() => expect(asked()).toBe(before + 1))
})

it('on another day the list reloads even with the same number of tasks, once it stands at its top and the server responds', async () => {
  await vi.waitFor(() => expect(asked()).toBeGreaterThan(0))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const before = asked()
  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ['Date'] })
  // A failed request for the list would empty it.
  post.mockRejectedValueOnce(new Error('no server'))
  dispatchEvent(new Event('focus'))
  await new Promise((resolve) => setTimeout(resolve, 20))
  const list = root.querySelector('.scroll-view')!
  list.scrollTop = 300
  dispatchEvent(new Event('focus'))
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(asked()).toBe(before)
  list.scrollTop = 0
  dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(asked()).toBe(before + 1))
  vi.useRealTimers()
})

it.each([
  ['when its page closes, even if that page reports nothing', (page: { close: () => void }) => page.close()],
  [
    'after it was done on the page of a message, even if the user has scrolled down',
    () => {
      root.querySelector('.scroll-view')!.scrollTop = 300
      EventUtil.trigger('record_change', { id: '合同结算' })
    },
  ],
])('a finished task leaves the list %s', async (_, act) => {
  let open = ['合同结算']
  post.mockImplementation((key: string) =>
    Promise.resolve({
      PostContent:
        key === 'UserTaskGetMyCount'
          ? open.length
          : {
              Items: open.map((TaskTitle) => ({
                UserTaskID: TaskTitle,
                BusinessTableID: TaskTitle,
                TaskTitle,
                ModuleCode: 9,
                CheckStatus: 2,
              })),
              CurrentPage: 1,
              TotalPages: 1,
              TotalItems: open.length,
            },
    }),
  )
  EventUtil.trigger(ENUMS.REFRESH_LIST)
  const row = () => root.querySelector<HTMLElement>('.row-button')
  await vi.waitFor(() => expect(row()).not.toBeNull())
  row()!.click()
  const page = await vi.waitFor(() => {
    const found = memoryPhone.views.find(({ calls }) =>
      calls.some(([, route]) => String(route).startsWith('contractSettlementDetail')),
    )
    expect(found).toBeTruthy()
    return found!
  })
  open = []
  act(page)
  await vi.waitFor(() => expect(row()).toBeNull())
})
