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

it('when the acceptor was changed without a response, going back reloads the acceptance', async () => {
  NativeUtil.session('people', { AcceptanceAccountStr: 'colleague' })
  const form = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/acceptance' })
  const app = createApp(Page)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
  answer.mockRejectedValue(new Error('cut'))
  EventUtil.trigger(MENU_BUTTON)
  await vi.waitFor(() => expect(memoryPhone.toasts.length).toBe(1))
  expect(form.calls).toEqual([])
  EventUtil.trigger(BACK_BUTTON)
  expect(form.calls).toEqual([['EventUtil.trigger', REFRESH_LIST, undefined]])
  app.unmount()
})
