import { afterEach, expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { Field } from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import DeductionList from './deductionList.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { session: 'chosen', parent: 'form', call: 'answer' } }) }))

const row = { DeductionRegisterID: 'D', Remark: '水费', DeductionAmount: 1, OutputPaymentID: null }
const app = createApp(DeductionList)
afterEach(() => app.unmount())

it('a second search, begun before the first has ended, also removes the ticks', async () => {
  memoryPhone.session.set('chosen', '["D"]')
  const opener = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/form' })
  post.mockResolvedValue({ PostContent: [row] })
  const root = document.body.appendChild(document.createElement('div'))
  app.use(Field)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(root.textContent).toContain('已选 1 项'))

  let end: (answer: object) => void = () => undefined
  post.mockReturnValueOnce(
    new Promise((resolve) => {
      end = resolve
    }),
  )
  const search = () => root.querySelector<HTMLElement>('.glass')!.click()
  search()
  await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(2))
  search()
  await nextTick()
  end({ PostContent: [row] })
  await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(3))
  await vi.waitFor(() => expect(root.textContent).toContain('已选 0 项'))
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  expect(opener.calls).toEqual([['EventUtil.trigger', 'answer', []]])
})
