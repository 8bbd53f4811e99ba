import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import type { ChangeNotice, ChangeNoticeModel } from '@/services/changeOrders'
import { NO_ID } from '@/utils/noId'
import { useChangeNoticeForm } from './noticeForm'
import { emptyChangeNotice } from './noticeValues'

const post = vi.hoisted(() => vi.fn<(key: string) => Promise<object>>())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { ID: 'notice' } }) }))

/** Opens the form of a site visa that was saved as a draft. */
async function openDraft(fields: Partial<ChangeNotice> = {}, more: Partial<ChangeNoticeModel> = {}) {
  memoryPhone.reset()
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '高建军' }))
  const answers: Record<string, object> = {
    GetParameter: [{ Value: '[{"id":1,"name":"现场签证"}]' }],
    GetEngineeringContactModel: {
      Contact: { ...emptyChangeNotice(1), Status: 1, ...fields },
      CommonInfos: null,
      ...more,
    },
  }
  post.mockImplementation((key) => Promise.resolve({ PostContent: answers[key] ?? [] }))
  const opened = effectScope().run(() => useChangeNoticeForm(1))!
  await vi.waitFor(() => expect(opened.form.ready).toBe(true))
  return opened
}

it('a site visa that was saved without a category gets the category 现场签证 when it is opened again', async () => {
  const { form } = await openDraft()
  expect(form.values.record).toMatchObject({ ChangeCategoryID: '1', ChangeCategoryName: '现场签证' })
})

it('a site visa whose contract the server writes as zeros can be given one, and is not submitted without', async () => {
  const { form, isContractFixed } = await openDraft({ ChangeName: '围墙', IncContractID: NO_ID, PartyBID: NO_ID })
  expect(isContractFixed.value).toBe(false)
  await form.submit()
  expect(memoryPhone.toasts).toEqual(['请输入对应合同'])
})

it('rows that the server returns as removed are not in the form', async () => {
  const rows = [{ AccountID: 'me' }, { AccountID: 'removed', IsDeleted: 1 }] as never[]
  const { form } = await openDraft(
    {},
    {
      TaxDetailList: rows,
      CommonInfos: { WorkFlowNodeList: rows, WorkFlowAccountList: rows, ImageList: rows },
    },
  )
  const { taxLines, nodes, copyRecipients, photos } = form.values
  expect([taxLines, nodes, copyRecipients, photos].map(({ length }) => length)).toEqual([1, 1, 1, 1])
})
