import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import Page from './againAssignList.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'bath', parent: 'acceptance', session: 'people' } }) }))
const answer = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: answer }))

const { MENU_BUTTON, BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS

it.each([
  ['was changed without a response', () => Promise.reject(new Error('cut')), undefined],
  [
    'can not be changed since another user has decided',
    () => Promise.resolve({ PostContent: { ProcessAcceptanceModel: { Status: 200 } } }),
    '当前已验收，请勿重复操作',
  ],
  [
    'can not be changed to the applicant',
    () => Promise.resolve({ PostContent: { ProcessAcceptanceModel: { Status: 1, CreaterID: 'colleague' } } }),
    '验收人与创建人不可以相同',
  ],
])('when the acceptor %s, going back reloads the acceptance', async (_, respond, message) => {
  memoryPhone.reset()
  answer.mockReset().mockImplementation(respond)
  NativeUtil.session('people', { AcceptanceAccountStr: 'colleague' })
  const form = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/acceptance' })
  const app = createApp(Page)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
  EventUtil.trigger(MENU_BUTTON)
  await vi.waitFor(() => expect(memoryPhone.toasts.length).toBe(1))
  if (message) expect(memoryPhone.toasts).toEqual([message])
  expect([answer.mock.calls.length, form.calls]).toEqual([1, []])
  EventUtil.trigger(BACK_BUTTON)
  expect(form.calls).toEqual([['EventUtil.trigger', REFRESH_LIST, undefined]])
  app.unmount()
})
