import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope, ref } from 'vue'
import '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { type CheckItemNode, DEDUCTION_TYPE } from '@/services/specialInspection'
import { useTaskRunner } from './acting'
import type { InspectionPage } from './inspection'
import { useCheckItemScoring, useInspectionClassSubmission } from './scoring'

const service = vi.hoisted(() => ({
  InspectionBatchRegistrationScore: vi.fn(),
  InspectionBatchComplete: vi.fn(() => Promise.resolve({})),
}))
vi.mock('@/services/specialInspection', async (original) => ({ ...(await original<object>()), ...service }))

let scope: EffectScope
beforeEach(() => {
  vi.clearAllMocks()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
})
afterEach(() => scope.stop())

function openClass() {
  const wall = {
    obj: { InspectionCheckItemID: 'wall', DeductionType: DEDUCTION_TYPE.TYPED },
    children: [],
  } as unknown as CheckItemNode
  const part = { InspectionTemplateChildID: 'c', IsMustCheck: false, ScoringType: 1 }
  const page = {
    currentBatch: ref({ InspectionBatchID: 'b' }),
    currentClass: ref(part),
    comprehensiveGroup: { c: {} },
    inspection: { c: [wall] },
    scoredClass: () => ({ InspectionBatchID: 'b', InspectionTemplateChildID: 'c' }),
    countScore: vi.fn(),
    isRead: () => true,
    noteRefusal: vi.fn(),
  }
  const steps = scope.run(() => {
    const act = useTaskRunner()
    const scoring = useCheckItemScoring(page as unknown as InspectionPage, act)
    return { ...scoring, ...useInspectionClassSubmission(page as unknown as InspectionPage, act, scoring.allPassed) }
  })!
  return { wall, ...steps }
}

it('a class is submitted after the last verdict has arrived, and stays open if that verdict failed', async () => {
  const { wall, qualify, deduct, submit } = openClass()
  service.InspectionBatchRegistrationScore.mockRejectedValueOnce(new Error('cut'))
  void qualify(wall)
  await submit()
  expect(service.InspectionBatchComplete).not.toHaveBeenCalled()

  let answer: (value: object) => void = () => undefined
  service.InspectionBatchRegistrationScore.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  void qualify(wall)
  // Ignores a tap on another button of the item while its verdict is being sent.
  await deduct(wall)
  const submitted = submit()
  await vi.waitFor(() => expect(service.InspectionBatchRegistrationScore).toHaveBeenCalledTimes(2))
  expect(service.InspectionBatchComplete).not.toHaveBeenCalled()
  answer({})
  await submitted
  expect(service.InspectionBatchComplete).toHaveBeenCalledOnce()
})
