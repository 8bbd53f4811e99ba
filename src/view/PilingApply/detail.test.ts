import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import Detail from './detail.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'declaration' } }) }))

let app: App
afterEach(() => app.unmount())

it.each([
  ['is a draft is reported as revoked', 1, '撤回成功'],
  ['is unchanged is reported as not revoked, and reloads', 2, '撤回失败'],
  ['was approved meanwhile is reported as not revoked, and reloads', 4, '撤回失败'],
])('after a lost response to its revocation, a declaration that %s', async (_, after, toast) => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { OrgType: 1 } }))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const closed = vi.fn()
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, closed)
  let Status = 2
  const answers: Record<string, () => object> = {
    GetPilingApplyCurrentResponse: () => ({ PilingApplyModel: { PilingApplyID: 'declaration', Status } }),
    WorkFlowGetCommonInfos: () => ({
      WorkFlowNodeList: [{ AccountID: 'me' }],
      RouteLogList: [{ Status: 5 }, { Status: 1 }],
    }),
    PilingApplyRevoke() {
      Status = after
      throw new Error('cut')
    },
  }
  post.mockReset().mockImplementation(async (key) => Promise.resolve({ PostContent: answers[key]?.() ?? [] }))
  const root = document.body.appendChild(document.createElement('div'))
  app = createApp(Detail)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => root.querySelector<HTMLElement>('.foot-bar van-button')!.click())
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual([toast]))
  const isDone = after === 1
  await vi.waitFor(() => expect(closed).toHaveBeenCalledTimes(isDone ? 1 : 0))
  const asked = () => post.mock.calls.filter(([key]) => key === 'CostSynergyOperateLogList')
  await vi.waitFor(() => expect(asked()).toHaveLength(isDone ? 1 : 2))
  EventUtil.off(EventUtil.ENUMS.BACK_BUTTON, closed)
})
