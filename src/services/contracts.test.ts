import { expect, it, vi } from 'vitest'
import { GetOutputPaymentEngineeringContactPage, GetOutputPaymentPilingApplyPage } from './contracts'

vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: () => Promise.resolve({ PostContent: null }),
}))

it('an answer without a list fails for the declarations of a contract, and leaves its changes as they stood', async () => {
  const page = { PageNumber: 1, PageSize: 20 }
  await expect(GetOutputPaymentPilingApplyPage({ IncContractID: 'C', PilingApplyNo: null }, page)).rejects.toThrow()
  expect(await GetOutputPaymentEngineeringContactPage({ IncContractID: 'C', ChangeName: null }, page)).toBeNull()
})
