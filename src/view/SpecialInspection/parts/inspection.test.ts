import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { DEDUCTION_TYPE } from '@/services/specialInspection'
import { useTaskRunner } from './acting'
import { useInspectionPage } from './inspection'
import { useInspectionBatchOverview } from './overview'
import { useCheckItemScoring } from './scoring'
import { useInspectionSubpages } from './ways'

const service = vi.hoisted(() => ({
  readStoredInspectionBatch: () => Promise.resolve({ InspectionTemplateID: 't', IsOpenScore: true }),
  readInspectionTemplateClasses: () => Promise.resolve([{ InspectionTemplateChildID: 'c', ScoringType: 1 }]),
  readCheckItemsOfClass: () =>
    Promise.resolve(
      ['wall', 'floor'].map((id) => ({ InspectionCheckItemID: id, DeductionType: DEDUCTION_TYPE.TYPED })),
    ),
  readProblemDraftsOfBatch: () => Promise.resolve([]),
  CheckProblemGetCheckItemGroup: () => Promise.resolve([]),
  InspectionBatchGetInspectionBatchChildInfo: vi.fn(),
  InspectionBatchRegistrationScore: vi.fn(() => Promise.resolve()),
}))
vi.mock('@/services/specialInspection', async (original) => ({ ...(await original<object>()), ...service }))

const results = service.InspectionBatchGetInspectionBatchChildInfo
const colleagueDeducted = { InspectionBatchDetailList: [{ InspectionCheckItemID: 'wall', Deduction: 2 }] }

let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
})
afterEach(() => scope.stop())

function openPage() {
  return scope.run(() => {
    const [page, act] = [useInspectionPage('b'), useTaskRunner()]
    return { page, scoring: useCheckItemScoring(page, act), ...useInspectionSubpages(page) }
  })!
}

it.each(['qualify', 'deduct'] as const)(
  "if the results of a class got lost, a colleague's verdict is shown and not replaced: %s",
  async (verdict) => {
    vi.spyOn(NativeUI, 'showInput').mockResolvedValue('5')
    const open = vi.spyOn(NativeUtil, 'openPage').mockReturnValue(null as never)
    results.mockResolvedValueOnce({}).mockRejectedValueOnce(new Error('cut')).mockResolvedValue(colleagueDeducted)
    const { page, scoring, openDetail } = openPage()
    await page.load()
    const [wall, floor] = page.inspection.c!

    // The item's page would send a verdict without knowing the colleague's: it offers none.
    const isVerdictOffered = () => {
      openDetail(wall!)
      return NativeUtil.session<{ IsOpenScore: boolean }>(String(open.mock.lastCall![1]!.session))!.IsOpenScore
    }
    expect(isVerdictOffered()).toBe(false)
    await scoring[verdict](wall!)
    expect(wall!.Deduction).toBe(2)
    expect(service.InspectionBatchRegistrationScore).not.toHaveBeenCalled()
    expect(isVerdictOffered()).toBe(true)
    await scoring[verdict](floor!)
    expect(service.InspectionBatchRegistrationScore).toHaveBeenCalledOnce()
  },
)

it('a page opened without a network reads the results once there is one, and keeps what the user has entered', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
  results.mockResolvedValue(colleagueDeducted)
  const { page } = openPage()
  scope.run(() => useInspectionBatchOverview(page, useTaskRunner()))
  await page.load()
  expect([page.haveNetwork.value, results.mock.calls.length]).toEqual([false, 0])
  page.currentBatch.value!.SituationDescription = '已看'

  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  await vi.waitUntil(() => page.inspection.c![0]!.Deduction)
  expect([page.haveNetwork.value, page.currentBatch.value!.SituationDescription]).toEqual([true, '已看'])
})
