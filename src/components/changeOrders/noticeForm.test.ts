import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useChangeNoticeForm } from './noticeForm'
import { emptyChangeNotice } from './noticeValues'

const post = vi.hoisted(() => vi.fn<(key: string) => Promise<object>>())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'notice' } }) }))

it('a site visa that was saved without a category gets the category 现场签证 when it is opened again', async () => {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '高建军' }))
  const answers: Record<string, object> = {
    GetParameter: [{ Value: '[{"id":1,"name":"现场签证"}]' }],
    GetEngineeringContactModel: { Contact: { ...emptyChangeNotice(1), Status: 1 }, CommonInfos: null },
  }
  post.mockImplementation((key) => Promise.resolve({ PostContent: answers[key] ?? [] }))
  const { form } = effectScope().run(() => useChangeNoticeForm(1))!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect(form.values.record).toMatchObject({ ChangeCategoryID: '1', ChangeCategoryName: '现场签证' })
})
