import { afterEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { Field } from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import DeductionList from './deductionList.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { session: 'chosen', parent: 'form', call: 'answer' } }) }))

const row = (DeductionRegisterID: string, Remark: string) => ({
  DeductionRegisterID,
  Remark,
  DeductionAmount: 1,
  OutputPaymentID: null,
})
const all = [row('W', '水费'), row('F', '罚款'), row('E', '电费')]
const app = createApp(DeductionList)
afterEach(() => app.unmount())

it('a search takes no deduction from the application, also where the list came only with it', async () => {
  memoryPhone.session.set('chosen', '["W","E"]')
  const opener = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/form' })
  post.mockRejectedValueOnce(new Error('cut'))
  post.mockImplementation((_, { PostContent: { Remark } }: { PostContent: { Remark: string | null } }) =>
    Promise.resolve({ PostContent: all.filter((each) => each.Remark.includes(Remark ?? '')) }),
  )
  const root = document.body.appendChild(document.createElement('div'))
  app.use(Field)
  // The kit's other components come with the build.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce())

  const rows = () => [...root.querySelectorAll<HTMLElement>('[role=checkbox]')]
  for (const { Remark } of [all[1]!, all[2]!]) {
    const field = root.querySelector('input')!
    field.value = Remark
    field.dispatchEvent(new Event('input'))
    root.querySelector<HTMLElement>('.glass')!.click()
    await vi.waitFor(() => expect(rows().map(({ textContent }) => textContent.trim().slice(0, 2))).toEqual([Remark]))
    rows()[0]!.click()
  }
  await vi.waitFor(() => expect(root.textContent).toContain('已选 2 项'))
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  const [[, , answer]] = opener.calls as [[string, string, { DeductionRegisterID: string }[]]]
  expect(answer.map(({ DeductionRegisterID }) => DeductionRegisterID)).toEqual(['W', 'F'])
})
