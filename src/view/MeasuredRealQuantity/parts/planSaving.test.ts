import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { useTasks } from '@/components/form/tasks'
import { NativeUI } from '@/native/ui'
import type { MeasuredPlan } from './measuredPlan'
import { usePlanSaving } from './planSaving'

it('a hasty double tap asks once how the points leave the phone', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.CELLULAR
  const question = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const plan = {
    contents: { value: { childItems: [{}] } }, entry: { close() {} }, mustWait: () => Promise.resolve(false),
  } as unknown as MeasuredPlan
  const { save, isAsking } = effectScope().run(() => usePlanSaving(plan, useTasks(), { path: '', key: 1 }))!
  await Promise.all([save(), save()])
  expect([question.mock.calls.length, isAsking.value]).toEqual([1, true])
})
