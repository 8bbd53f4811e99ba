import { expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import '../../../../tests/support/memoryPhone'
import { getMaterialAcceptanceDetail, MaterialAcceptanceUpdateInspection } from '@/services/materialAcceptance'
import type { ShownMaterialBatch } from './materialRecord'
import { useLaboratoryTestSwitch } from './testSwitch'

vi.mock('@/services/materialAcceptance', () => ({
  getMaterialAcceptanceDetail: vi.fn(),
  MaterialAcceptanceUpdateInspection: vi.fn(() => Promise.resolve()),
}))

it.each([
  ['becomes required by a tap', false, 1],
  ['stays required if a colleague has required it meanwhile', true, 0],
])('the laboratory test %s', async (_, IsInspection, requests) => {
  vi.mocked(MaterialAcceptanceUpdateInspection).mockClear()
  vi.mocked(getMaterialAcceptanceDetail).mockResolvedValue({ MaterialAcceptanceModel: { IsInspection } } as never)
  const record = reactive({
    model: { MaterialAcceptanceID: 'm', IsInspection: false },
  }) as unknown as ShownMaterialBatch
  const changed = vi.fn()
  await effectScope()
    .run(() => useLaboratoryTestSwitch(() => record, changed))!
    .turn()
  expect([vi.mocked(MaterialAcceptanceUpdateInspection).mock.calls.length, changed.mock.calls.length]).toEqual([
    requests,
    1,
  ])
})
