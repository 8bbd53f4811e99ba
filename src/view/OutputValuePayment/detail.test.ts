import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import PaymentDetail from './detail.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({
  useRoute: () => ({ query: { OutputPaymentID: 'P', call: 'changed', parent: 'list' } }),
}))

let app: App
function open() {
  app = createApp(PaymentDetail)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return root
}
afterEach(() => app.unmount())

it('if the response to the removal of a deduction is lost, the page reloads the deductions', async () => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', OrgModel: { OrgType: 3 } }))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  let deductions = [{ DeductionRegisterID: 'D', Remark: '施工用水水费', DeductionAmount: 1, OutputPaymentID: 'P' }]
  const answers: Record<string, () => object | null> = {
    GetOutputPaymentModel: () => ({ OutputPaymentModel: { Status: 2 }, DeductionRegisterList: deductions }),
    WorkFlowGetCommonInfos: () => ({ WorkFlow: { FlowID: 'F', CurrentAccountID: 'me' }, WorkFlowNodeList: [] }),
    DeductionRegisterBindOrUnbind() {
      deductions = []
      throw new Error('cut')
    },
  }
  post.mockImplementation(async (key) => Promise.resolve({ PostContent: answers[key]?.() ?? [] }))
  const root = open()
  await vi.waitFor(() => expect(root.textContent).toContain('施工用水水费'))
  root.querySelector<HTMLElement>('.remove')!.click()
  await vi.waitFor(() => expect(root.textContent).not.toContain('施工用水水费'))
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['删除失败']))
})

it('when the user goes back, the list is told to reload only if the status has changed', async () => {
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/list' })
  const record = { Status: 2, Theme: '进度款' }
  post.mockImplementation((key) =>
    Promise.resolve({ PostContent: key === 'GetOutputPaymentModel' ? { OutputPaymentModel: record } : [] }),
  )
  const root = open()
  await vi.waitFor(() => expect(root.textContent).toContain('进度款'))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(list.calls).toEqual([])
  Object.assign(record, { Status: 3, Theme: '结算款' })
  EventUtil.trigger(EventUtil.ENUMS.REFRESH_LIST)
  await vi.waitFor(() => expect(root.textContent).toContain('结算款'))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(list.calls.at(-1)).toEqual(['EventUtil.trigger', 'changed', undefined])
})
