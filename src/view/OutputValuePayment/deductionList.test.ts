import { afterEach, expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { Field } from 'vant'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import DeductionList from './deductionList.vue'

const { post } = vi.hoisted(() => ({
  post: vi.fn<(key: string, fields: { PostContent: { Remark: string | null } }) => Promise<object>>(),
}))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { session: 'chosen', parent: 'form', call: 'answer' } }) }))

const app = createApp(DeductionList)
afterEach(() => app.unmount())

it('a search hides the deductions chosen earlier, but the result has them, even if their first request had failed', async () => {
  const rows = ['施工用水水费', '安全罚款'].map((Remark) => ({
    DeductionRegisterID: Remark,
    Remark,
    DeductionAmount: 1,
  }))
  memoryPhone.session.set('chosen', JSON.stringify([rows[0]!.DeductionRegisterID]))
  const opener = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/form' })
  post.mockImplementation((_, { PostContent: { Remark } }) =>
    Promise.resolve({ PostContent: rows.filter((row) => row.Remark.includes(Remark ?? '')) }),
  )
  post.mockRejectedValueOnce(new Error('cut'))
  const root = document.body.appendChild(document.createElement('div'))
  app.use(Field)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce())
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  expect(opener.calls).toEqual([])

  const search = root.querySelector('input')!
  search.value = '罚款'
  search.dispatchEvent(new Event('input'))
  await nextTick()
  root.querySelector<HTMLElement>('.glass')!.click()
  await vi.waitFor(() => expect(root.textContent).toContain('已选 1 项'))
  expect(root.textContent).not.toContain(rows[0]!.Remark)
  root.querySelector<HTMLElement>('[role=checkbox]')!.click()
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  expect(opener.calls).toEqual([['EventUtil.trigger', 'answer', rows.map((row) => ({ ...row, _selected: true }))]])
})
