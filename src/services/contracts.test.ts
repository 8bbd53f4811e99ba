import { expect, it, vi } from 'vitest'
import { GetOutputPaymentEngineeringContactPage, GetOutputPaymentPilingApplyPage } from './contracts'

vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: () => Promise.resolve({ PostContent: null }),
}))

it('a response without a list throws for piling declarations, and is null for contract changes', async () => {
  const page = { PageNumber: 1, PageSize: 20 }
  await expect(GetOutputPaymentPilingApplyPage({ IncContractID: 'C', PilingApplyNo: null }, page)).rejects.toThrow()
  expect(await GetOutputPaymentEngineeringContactPage({ IncContractID: 'C', ChangeName: null }, page)).toBeNull()
})
