import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { CheckItemNode } from '@/services/specialInspection'
import { useActing } from './acting'
import type { Inspection } from './inspection'
import { useScoring, useSubmission } from './scoring'

const service = vi.hoisted(() => ({
  InspectionBatchGetInspectionBatchChildInfo: vi.fn(() => Promise.resolve({})),
  InspectionBatchRegistrationScore: vi.fn(),
  InspectionBatchComplete: vi.fn(() => Promise.resolve({})),
}))
vi.mock('@/services/specialInspection', async (original) => ({ ...(await original<object>()), ...service }))

const scope = effectScope()
afterEach(() => scope.stop())
beforeEach(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

it('a class goes up after the verdict that was tapped just before, and stays open where that one failed', async () => {
  const wall = { obj: { InspectionCheckItemID: 'wall' }, children: [] } as unknown as CheckItemNode
  const part = { InspectionTemplateChildID: 'c', IsMustCheck: true, ScoringType: 1 }
  const page = {
    currentBatch: ref({ InspectionBatchID: 'b' }),
    currentClass: ref(part),
    comprehensiveGroup: { c: {} },
    inspection: { c: [wall] },
    scoredClass: () => ({ InspectionBatchID: 'b', InspectionTemplateChildID: 'c' }),
    countScore: vi.fn(),
    noteRefusal: vi.fn(),
  } as unknown as Inspection
  const { qualify, submit } = scope.run(() => {
    const acting = useActing()
    const scoring = useScoring(page, acting)
    return { ...scoring, ...useSubmission(page, acting.act, scoring.allPassed) }
  })!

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
  const submitted = submit()
  await vi.waitFor(() => expect(service.InspectionBatchRegistrationScore).toHaveBeenCalledTimes(2))
  expect(service.InspectionBatchComplete).not.toHaveBeenCalled()
  answer({})
  await submitted
  expect(service.InspectionBatchComplete).toHaveBeenCalledOnce()
})
