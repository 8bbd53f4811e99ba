import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import type { ProcessAcceptanceItem, PlaceTile } from '@/services/processAcceptance'
import { NO_ID } from '@/utils/noId'
import { useAcceptancePartChoice } from './partChoice'

const states = vi.hoisted(() => [] as object[])
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: () => Promise.resolve({ PostContent: states }),
}))

beforeEach(async () => {
  states.length = 0
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
})

it('a floor for which a draft was saved is no longer selected when the user returns to the page', async () => {
  const scope = effectScope()
  const choice = scope.run(() =>
    useAcceptancePartChoice('site', {
      ProcessAcceptanceItemID: 'seal',
      ProcessAcceptanceType: 1,
    } as ProcessAcceptanceItem),
  )!
  await vi.waitUntil(() => choice.drafts.data && choice.states.data)
  for (const FloorID of ['first', 'second'])
    choice.toggle({ key: FloorID, part: { FloorID } } as unknown as PlaceTile, 'unit')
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

it('rooms with an application or a draft can not be selected, even if it names no unit or a deleted one', async () => {
  const ProcessAcceptanceItemID = 'tiles'
  states.push(
    { ProcessAcceptanceItemID, RoomID: 'accepted', BuildingUnitID: NO_ID, Status: 2 },
    { ProcessAcceptanceItemID, RoomID: 'applied for', BuildingUnitID: 'removed', Status: 1 },
  )
  await DBUtils.saveRecords('t_local_acceptance', 'saveLocalTime', {
    saveLocalTime: 1,
    IsPass: null,
    ProcessAcceptanceModel: { ProcessAcceptanceItemID },
    ProcessAcceptanceSiteList: [{ BuildingUnitID: NO_ID, RoomID: 'drafted' }],
  })
  const scope = effectScope()
  const choice = scope.run(() =>
    useAcceptancePartChoice('site', { ProcessAcceptanceItemID, ProcessAcceptanceType: 2 } as ProcessAcceptanceItem),
  )!
  await vi.waitUntil(() => choice.drafts.data && choice.states.data)
  for (const RoomID of ['accepted', 'applied for', 'drafted', 'free'])
    choice.toggle({ key: RoomID, part: { RoomID } } as unknown as PlaceTile, 'the only unit')
  expect(choice.parts.value).toMatchObject([{ RoomID: 'free' }])
  scope.stop()
})
