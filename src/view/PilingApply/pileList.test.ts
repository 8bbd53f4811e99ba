import { expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { Field } from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import PileList from './pileList.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { session: 'offered', parent: 'form', call: 'answer' } }) }))

it('ticked piles stay chosen when a search hides them', async () => {
  const piles = ['Z1', 'Z2', 'Z3'].map((PilingNo) => ({ PilingAcceptanceID: PilingNo, PilingNo }))
  memoryPhone.session.set('offered', JSON.stringify(piles))
  const opener = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/form' })
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(PileList)
  app.use(Field)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  const tick = (name: string) =>
    [...root.querySelectorAll<HTMLElement>('.choice')].find(({ textContent }) => textContent.includes(name))!.click()
  await nextTick()
  tick('Z3')
  tick('Z1')
  const field = root.querySelector('input')!
  field.value = '2'
  field.dispatchEvent(new Event('input'))
  await vi.waitFor(() => expect(root.textContent).not.toContain('Z1'))
  expect(root.textContent).toContain('已选 2 项')
  tick('Z2')
  tick('Z2')
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  expect(opener.calls).toMatchObject([['EventUtil.trigger', 'answer', [{ PilingNo: 'Z1' }, { PilingNo: 'Z3' }]]])
  app.unmount()
})
