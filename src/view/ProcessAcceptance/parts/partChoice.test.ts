import { shell } from '@shell'
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import type { ProcessAcceptanceItem, Tile } from '@/services/processAcceptance'
import { usePartChoice } from './partChoice'

vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: () => Promise.resolve({ PostContent: [] }),
}))

it('a place whose application was left as a draft is no longer chosen when the page is in front again', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const scope = effectScope()
  const choice = scope.run(() =>
    usePartChoice('site', { ProcessAcceptanceItemID: 'seal', ProcessAcceptanceType: 1 } as ProcessAcceptanceItem),
  )!
  await vi.waitUntil(() => choice.drafts.data && choice.states.data)
  for (const FloorID of ['first', 'second'])
    choice.toggle({ key: FloorID, part: { FloorID } } as unknown as Tile, 'unit')
  await DBUtils.saveRecords('t_local_acceptance', 'saveLocalTime', {
    saveLocalTime: 1,
    IsPass: null,
    ProcessAcceptanceModel: { ProcessAcceptanceItemID: 'seal' },
    ProcessAcceptanceSiteList: [{ BuildingUnitID: 'unit', FloorID: 'first' }],
  })
  dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(choice.parts.value).toMatchObject([{ FloorID: 'second' }]))
  scope.stop()
})
