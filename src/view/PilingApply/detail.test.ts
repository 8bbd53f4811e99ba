import { afterEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { NativeUI } from '@/native/ui'
import Detail from './detail.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'declaration' } }) }))

const app = createApp(Detail)
afterEach(() => app.unmount())

it('a declaration whose revocation got no answer shows as the server has it, its approval too', async () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { OrgType: 1 } }))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  let Status = 2
  const answers: Record<string, () => object> = {
    GetPilingApplyCurrentResponse: () => ({ PilingApplyModel: { PilingApplyID: 'declaration', Status } }),
    WorkFlowGetCommonInfos: () => ({ WorkFlowNodeList: [{ AccountID: 'me' }], RouteLogList: [{ Status: 5 }, { Status: 1 }] }),
    PilingApplyRevoke() {
      Status = 1
      throw new Error('cut')
    },
  }
  post.mockImplementation(async (key) => Promise.resolve({ PostContent: answers[key]?.() ?? [] }))
  const root = document.body.appendChild(document.createElement('div'))
  // The kit's components come with the build.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => root.querySelector<HTMLElement>('.foot-bar van-button')!.click())
  await vi.waitFor(() => expect(root.textContent).toContain('草稿'))
  const asked = post.mock.calls.filter(([key]) => key === 'CostSynergyOperateLogList')
  expect(asked).toHaveLength(2)
  expect([root.querySelector('.foot-bar van-button'), memoryPhone.toasts]).toEqual([null, ['撤回失败']])
})
